import { joined, type Unsubscribe } from '@/lib/listeners';
import { createStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { unsavedDrafts } from '@/tabs/data/unsavedDraft';
import type { Tab } from '@/tabs/model/tab';
import type { TabDraft } from '@/tabs/model/tabDraft';
import { EMPTY_ORDER, heldOrderOf } from '../../model/heldOrder';
import { createOrderCarousel } from '../orderCarousel';
import { type DeskFacts, type DeskState, type DeskTill, hasWork, type Surroundings } from './deskState';
import { factsOf, type KeptOrders, keepOrders } from './keptOrders';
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
  'isCheckoutDue',
  'checkoutQuote',
] as const;

/** What ends for a desk as staff leave it. */
const OUT_OF_SIGHT = { isCurrent: false, isCheckoutDue: false, checkoutQuote: null };

const isLeft = ({ state }: OrderDesk) => !state.get().isCurrent;
const isTaken = ({ state }: OrderDesk) => state.get().lease.state === 'taken';
const hasTurn = ({ state }: OrderDesk) => state.get().hasTurn;

function needsLease({ state }: OrderDesk): boolean {
  const { order, isCheckoutDue, checkoutQuote } = state.get();
  return order.tab !== null && (hasWork(state.get()) || isCheckoutDue || checkoutQuote !== null);
}

/**
 * Every order has a desk of its own for as long as it is open at this till. One of them is on the screen. Those that staff
 * have left go on until all of their order is stored, whichever screen is up, and behind the PIN pad.
 */
export function createOrderDesks(firstTill: DeskTill, kept: KeptOrders) {
  let till = firstTill;
  const carousel = createOrderCarousel(till.restaurant.id, (tab) => current.get().takeInTab(tab));
  /** Those that are at work. */
  const open = new Map<OrderDesk, Unsubscribe>();
  /** The desk that each staff member is at, for their next PIN. */
  const seats = new Map<string, OrderDesk>();
  let surroundings: Partial<Surroundings> = {};
  const current = createStore(createDesk({ isCurrent: true }));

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

  /** An order is in sight, or not stored yet. */
  const needPrices = createStore(false);

  function createDesk(facts: Partial<DeskFacts> = {}, at = till): OrderDesk {
    const desk = createOrderDesk(at, { carousel, openOrder, showNext });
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
    needPrices.set(desks.some(({ state }) => state.get().isActive || hasWork(state.get())));
    unsavedDrafts.set(desks.flatMap(unsavedDraftOf));
    // Android may kill the app at any time, and with it what is only on the screen.
    keepOrders(till, seats, desks);
  }

  /**
   * The device has one lease at a time. Whoever has it keeps it until all of their order is stored. Then it is for the order on
   * the screen, if staff have done something there, and else for those that they have left. One that a colleague has just
   * keeps asking: until it is granted, that costs the others nothing.
   */
  function shareLease() {
    const shown = current.get();
    const inNeed = [shown, ...open.keys()].filter((desk) => needsLease(desk) && !isTaken(desk));
    const next = inNeed.find(hasTurn) ?? inNeed[0] ?? shown;
    // Claimed before the last one is given back, so that nobody waits for that.
    next.update({ hasTurn: true });
    for (const desk of open.keys())
      if (desk !== next) desk.update({ hasTurn: desk !== shown && isTaken(desk) });
  }

  function show(desk: OrderDesk): OrderDesk {
    const last = current.get();
    seats.set(till.staff.id, desk);
    desk.till = till;
    desk.update({ ...surroundings, isCurrent: true });
    current.set(desk);
    if (!open.has(desk)) start(desk);
    if (desk !== last) last.update({ ...OUT_OF_SIGHT, isActive: false });
    return desk;
  }

  /** Brings up the desk that is at work on the order, or another that has yet to read it. */
  function openOrder(tab: Tab, preview?: TabDraft): OrderDesk {
    const last = current.get();
    const order = preview ? heldOrderOf(tab, preview) : { ...EMPTY_ORDER, tab };
    const known = deskAt(tab);
    const isKnown = known && known.state.get().lease.state !== 'lost';
    const desk = isKnown ? known : createDesk({ order, loading: true });
    if (isKnown) desk.takeInTab(tab);
    if (desk !== last) {
      desk.cameFrom = last.state.get().loading ? last.cameFrom : last;
      last.cameFrom = null;
    }
    return show(desk);
  }

  /** Brings up an order as staff left it. It may have been changed since. */
  function showAgain(desk: OrderDesk): OrderDesk {
    const { tab } = desk.state.get().order;
    if (!open.has(desk)) desk.update({ loading: tab !== null });
    const shown = show(deskAt(tab) ?? desk);
    shown.cameFrom = null;
    return shown;
  }

  /** Goes on with what is not stored yet. */
  function resume(desk: OrderDesk): OrderDesk {
    if (hasWork(desk.state.get())) start(desk);
    return desk;
  }

  /** The desk's order has ended or makes way for another. Staff may have gone to a third one by now. */
  function showNext(desk: OrderDesk, facts: Partial<DeskFacts> = {}): void {
    const { waitingLines, isCurrent, loading } = desk.state.get();
    if (isCurrent && loading && desk.cameFrom && !facts.order) return void showAgain(desk.cameFrom);
    const isSeat = seats.get(desk.till.staff.id) === desk;
    if (!isSeat && !facts.order) return;
    desk.update({ waitingLines: waitingLines.filter(({ isForNext }) => !isForNext) });
    const forNext = waitingLines.filter(({ isForNext }) => isForNext);
    const next = createDesk({ ...facts, waitingLines: forNext }, desk.till);
    if (isCurrent) return void show(next);
    // Whoever was at it as the till was locked finds this one.
    if (isSeat) seats.set(desk.till.staff.id, next);
    resume(next);
  }

  /** Staff find their own order as they left it, or an empty screen. */
  function sitDown(staffed: DeskTill): void {
    till = staffed;
    showAgain(seats.get(till.staff.id) ?? createDesk());
  }

  /** What the till tells the desks about the world around them. */
  function surround(change: Partial<Surroundings>) {
    // A checkout that has yet to open does not come up once staff are back from another screen.
    if (surroundings.isActive && change.isActive === false) current.get().update({ isCheckoutDue: false });
    surroundings = { ...surroundings, ...change };
    const isActive = surroundings.isActive === true;
    for (const desk of open.keys()) desk.update({ ...change, isActive: isActive && !isLeft(desk) });
  }

  /** The till is locked. */
  function leave() {
    surround({ isActive: false });
    current.get().update(OUT_OF_SIGHT);
  }

  start(current.get());
  for (const [staffId, { left = [], ...own }] of Object.entries(kept)) {
    seats.set(staffId, resume(createDesk(factsOf(own))));
    for (const order of left) resume(createDesk(factsOf(order)));
  }

  return {
    get till() {
      return till;
    },
    carousel,
    current: current as ReadableStore<OrderDesk>,
    state,
    needPrices: needPrices as ReadableStore<boolean>,
    openOrder,
    showNext,
    sitDown,
    surround,
    leave,
    /** The day is over: tomorrow everyone begins with an empty screen. */
    forgetSeats() {
      seats.clear();
      follow();
    },
    end() {
      for (const desk of open.keys()) end(desk);
    },
  };
}
