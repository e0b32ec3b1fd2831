import { joined, type Unsubscribe } from '@/lib/listeners';
import { createStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { unsavedDrafts } from '@/tabs/data/unsavedDraft';
import type { Tab } from '@/tabs/model/tab';
import type { TabDraft } from '@/tabs/model/tabDraft';
import { EMPTY_ORDER, heldOrderOf } from '../../model/heldOrder';
import { createOrderCarousel } from '../orderCarousel';
import { type DeskFacts, type DeskState, type DeskTill, hasWork, type Surroundings } from './deskState';
import { keepOrders, recallOrders } from './keptOrders';
import { createOrderDesk, type OrderDesk } from './orderDesk';
import { openTabForLines, serveWaitingLines } from './orderEdits';

export type OrderDesks = ReturnType<typeof createOrderDesks>;

function unsavedDraftOf({ state }: OrderDesk) {
  const { order, priced, shown } = state.get();
  return order.tab && hasWork(state.get())
    ? [{ tab: order.tab, draft: { ...priced.draft, items: shown.tabItems } }]
    : [];
}

const WATCHED = [
  'order',
  'isCurrent',
  'isActive',
  'isUnsaved',
  'waitingLines',
  'busy',
  'checkoutQuote',
] as const;

const isLeft = ({ state }: OrderDesk) => !state.get().isCurrent;
const isTaken = ({ state }: OrderDesk) => state.get().lease.state === 'taken';
/** Not while the order has yet to be opened. */
const needsLease = ({ state }: OrderDesk) => state.get().order.tab !== null && hasWork(state.get());

/**
 * Every order has a desk of its own for as long as it is open at this till. One of them is on the screen. Those that staff
 * have left go on until all of their order is stored, whichever screen is up, and behind the PIN pad.
 */
export function createOrderDesks(firstTill: DeskTill) {
  let till = firstTill;
  const carousel = createOrderCarousel(till.restaurant.id, (tab) => current.get().takeInTab(tab));
  /** Those that are at work. */
  const open = new Map<OrderDesk, Unsubscribe>();
  /** The desk that each staff member is at, for their next PIN. */
  const seats = new Map<string, OrderDesk>();
  let surroundings: Partial<Surroundings> = {};
  /** The orders from before a restart are there. */
  let isRecalled = false;
  const current = createStore(createDesk({ loading: true }));

  /** The state of whichever desk is on the screen. */
  const state: ReadableStore<DeskState> = {
    get: () => current.get().state.get(),
    subscribe(listener) {
      const follow = (desk: OrderDesk) => {
        listener();
        return desk.state.subscribe(listener);
      };
      return storeEffect(current, (desk) => [desk], follow);
    },
  };

  /** Something that staff have tapped is not stored yet, on whichever order. */
  const isSaving = createStore(false);
  /** That is so, or the order screen is up. */
  const needPrices = createStore(false);

  function createDesk(facts: Partial<DeskFacts> = {}): OrderDesk {
    const desk = createOrderDesk(() => till, { carousel, openOrder, showNext });
    desk.update({ ...surroundings, isActive: false, ...facts });
    return desk;
  }

  const deskAt = (tab: Tab | null | undefined) =>
    tab && [...open.keys()].find(({ state }) => state.get().order.tab?.id === tab.id);

  function start(desk: OrderDesk) {
    open.set(desk, () => {});
    const stops = [
      desk.start(),
      serveWaitingLines(desk),
      openTabForLines(desk),
      storeEffect(desk.state, (now) => [isTaken(desk), ...WATCHED.map((fact) => now[fact])], follow),
    ];
    open.set(desk, joined(stops));
  }

  function end(desk: OrderDesk) {
    const stop = open.get(desk);
    open.delete(desk);
    stop?.();
  }

  function follow(): undefined {
    shareLease();
    for (const desk of open.keys()) if (isLeft(desk) && !hasWork(desk.state.get())) end(desk);
    const desks = [...open.keys()];
    isSaving.set(desks.some(({ state }) => hasWork(state.get())));
    needPrices.set(isSaving.get() || state.get().isActive);
    unsavedDrafts.set(desks.flatMap(unsavedDraftOf));
    if (!isRecalled) return;
    // Android may kill the app at any time, and with it what is only on the screen.
    const own = Object.fromEntries([...seats].map(([staffId, desk]) => [staffId, desk.state.get()]));
    const left = desks.filter((desk) => ![...seats.values()].includes(desk));
    keepOrders(till.restaurant.id, till.staff.id, { own, left: left.map(({ state }) => state.get()) });
  }

  /**
   * The device has one lease at a time. An order that staff have left needs it only until it is stored, and so goes first.
   * One that a colleague has just keeps asking: until it is granted, that costs the others nothing.
   */
  function shareLease() {
    const shown = current.get();
    const { hasTurn, busy, checkoutQuote } = shown.state.get();
    const isNeeded = hasTurn && (busy || checkoutQuote !== null);
    const left = [...open.keys()].find((desk) => isLeft(desk) && needsLease(desk) && !isTaken(desk));
    const next = isNeeded || !left ? shown : left;
    // Claimed before the last one is given back, so that nobody waits for that.
    next.update({ hasTurn: true });
    for (const desk of open.keys())
      if (desk !== next) desk.update({ hasTurn: desk !== shown && isTaken(desk) });
  }

  function show(desk: OrderDesk): OrderDesk {
    const last = current.get();
    seats.set(till.staff.id, desk);
    desk.update({ ...surroundings, isCurrent: true });
    current.set(desk);
    if (!open.has(desk)) start(desk);
    if (desk !== last) last.update({ isCurrent: false, isActive: false, checkoutQuote: null });
    return desk;
  }

  /** Brings up the desk that is at work on the order, or another that has yet to read it. */
  function openOrder(tab: Tab, preview?: TabDraft): OrderDesk {
    const known = deskAt(tab);
    if (known && known.state.get().lease.state !== 'lost') {
      known.takeInTab(tab);
      known.update({ isReturning: false });
      return show(known);
    }
    const order = preview ? heldOrderOf(tab, preview) : { ...EMPTY_ORDER, tab };
    const cameFrom = state.get().cameFrom ?? state.get().order;
    return show(createDesk({ order, loading: true, cameFrom }));
  }

  /** Goes on with what is not stored yet. */
  function resume(desk: OrderDesk): OrderDesk {
    if (!open.has(desk) && hasWork(desk.state.get())) start(desk);
    return desk;
  }

  /** The desk's order has ended or makes way for another. Staff may have gone to a third one by now. */
  function showNext(desk: OrderDesk, facts: Partial<DeskFacts> = {}): void {
    const { waitingLines, isCurrent } = desk.state.get();
    const [owner] = [...seats].find(([, seat]) => seat === desk) ?? [];
    if (!owner && !facts.order) return;
    desk.update({ waitingLines: waitingLines.filter(({ isForNext }) => !isForNext) });
    const next = createDesk({ ...facts, waitingLines: waitingLines.filter(({ isForNext }) => isForNext) });
    if (isCurrent) return void show(next);
    // Whoever was at it as the till was locked finds this one.
    if (owner) seats.set(owner, next);
    resume(next);
  }

  /** Staff find their own order as they left it, or an empty screen. It may have been changed since. */
  function sitDown(staffed: DeskTill): void {
    till = staffed;
    const own = isRecalled ? (seats.get(till.staff.id) ?? createDesk()) : current.get();
    const { tab } = own.state.get().order;
    if (isRecalled && !open.has(own)) own.update({ loading: tab !== null, isReturning: true });
    show(deskAt(tab) ?? own);
  }

  /** What the screen tells the desks about the world around them. */
  function surround(change: Partial<Surroundings>) {
    surroundings = { ...surroundings, ...change };
    const isActive = surroundings.isActive === true;
    for (const desk of new Set([current.get(), ...open.keys()]))
      desk.update({ ...change, isActive: isActive && !isLeft(desk) });
  }

  /** The till is locked. */
  function leave() {
    surround({ isActive: false });
    current.get().update({ isCurrent: false, checkoutQuote: null });
  }

  return {
    get till() {
      return till;
    },
    carousel,
    current: current as ReadableStore<OrderDesk>,
    state,
    isSaving: isSaving as ReadableStore<boolean>,
    needPrices: needPrices as ReadableStore<boolean>,
    openOrder,
    showNext,
    sitDown,
    surround,
    leave,
    /** After a restart. Answers the desk that the staff member had before that, or null if the till is new. */
    async recall(): Promise<OrderDesk | null> {
      if (isRecalled) return current.get();
      const first = current.get();
      const staffId = till.staff.id;
      const kept = await recallOrders(till.restaurant.id);
      if (isRecalled) return current.get();
      isRecalled = true;
      for (const [owner, facts] of Object.entries(kept?.own ?? {}))
        if (owner !== staffId) seats.set(owner, resume(createDesk(facts)));
      for (const facts of kept?.left ?? []) resume(createDesk(facts));
      if (!kept) return null;
      const own = kept.own[staffId];
      const waitingLines = [...(own?.waitingLines ?? []), ...first.state.get().waitingLines];
      first.update({ loading: false, isReturning: true, ...own, waitingLines });
      return resume(first);
    },
    end() {
      for (const desk of open.keys()) end(desk);
    },
  };
}
