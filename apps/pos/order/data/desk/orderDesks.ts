import { joined, type Unsubscribe } from '@/lib/listeners';
import { createStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { unsavedDrafts } from '@/tabs/data/unsavedDraft';
import type { Tab } from '@/tabs/model/tab';
import type { TabDraft } from '@/tabs/model/tabDraft';
import { EMPTY_ORDER, heldOrderOf } from '../../model/heldOrder';
import { createOrderCarousel } from '../orderCarousel';
import {
  type DeskFacts,
  type DeskState,
  type DeskTill,
  hasWork,
  type Surroundings,
  type WaitingLine,
} from './deskState';
import { keepOrders } from './keptOrders';
import { createOrderDesk, type OrderDesk } from './orderDesk';
import { openTabForLines, serveWaitingLines } from './orderEdits';

export type OrderDesks = ReturnType<typeof createOrderDesks>;

function unsavedDraftOf(state: DeskState) {
  const { order, priced, shown } = state;
  return order.tab && hasWork(state)
    ? [{ tab: order.tab, draft: { ...priced.draft, items: shown.tabItems } }]
    : [];
}

const WATCHED = ['order', 'isCurrent', 'isUnsaved', 'waitingLines', 'busy', 'checkoutQuote'] as const;

const isTaken = ({ state }: OrderDesk) => state.get().lease.state === 'taken';

/**
 * Every order has a desk of its own for as long as it is open at this till. One of them is on the screen. Those that staff
 * have left go on in the background until all of their order is stored. Every lock ends them, as a power cut would.
 */
export function createOrderDesks(till: DeskTill) {
  const carousel = createOrderCarousel(till.restaurant.id, (tab) => current.get().takeInTab(tab));
  const open = new Map<OrderDesk, Unsubscribe>();
  let surroundings: Partial<Surroundings> = {};
  let isRunning = false;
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

  function createDesk(facts: Partial<DeskFacts>): OrderDesk {
    const desk = createOrderDesk(till, { carousel, openOrder, showNext });
    desk.update({ ...surroundings, isActive: false, ...facts });
    return desk;
  }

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

  const leftDesks = () => [...open.keys()].filter((desk) => desk !== current.get());

  function follow(): undefined {
    if (!isRunning) return;
    shareLease();
    for (const desk of leftDesks()) if (!hasWork(desk.state.get())) end(desk);
    const shown = current.get().state.get();
    const left = leftDesks().map(({ state }) => state.get());
    isSaving.set(hasWork(shown) || left.length > 0);
    // Android may kill the app at any time, and with it what is only on the screen.
    keepOrders(till, shown, left);
    unsavedDrafts.set([shown, ...left].flatMap(unsavedDraftOf));
  }

  /**
   * The device has one lease at a time. An order that staff have left needs it only until it is stored, and so goes first.
   * One that a colleague has just keeps asking: until it is granted, that costs the others nothing.
   */
  function shareLease() {
    const shown = current.get();
    const { hasTurn, busy, checkoutQuote } = shown.state.get();
    const isNeeded = hasTurn && (busy || checkoutQuote !== null);
    const left = leftDesks().find((desk) => hasWork(desk.state.get()) && !isTaken(desk));
    const next = isNeeded || !left ? shown : left;
    // Claimed before the last one is given back, so that nobody waits for that.
    next.update({ hasTurn: true });
    for (const desk of open.keys())
      if (desk !== next) desk.update({ hasTurn: desk !== shown && isTaken(desk) });
  }

  function show(desk: OrderDesk): OrderDesk {
    const last = current.get();
    if (desk === last) return desk;
    desk.update({ ...surroundings, isCurrent: true });
    current.set(desk);
    if (isRunning && !open.has(desk)) start(desk);
    last.update({ isCurrent: false, isActive: false, checkoutQuote: null });
    return desk;
  }

  /** Brings up the desk that is at work on the order, or another that has yet to read it. */
  function openOrder(tab: Tab, preview?: TabDraft): OrderDesk {
    const known = [...open.keys()].find((desk) => desk.state.get().order.tab?.id === tab.id);
    if (known && known.state.get().lease.state !== 'lost') {
      known.takeInTab(tab);
      return show(known);
    }
    const order = preview ? heldOrderOf(tab, preview) : { ...EMPTY_ORDER, tab };
    return show(createDesk({ order, loading: true }));
  }

  /** The desk's order has ended or makes way for another. */
  function showNext(desk: OrderDesk, facts: Partial<DeskFacts> = {}): void {
    if (desk !== current.get()) return;
    const { waitingLines, order } = desk.state.get();
    // Until staff's own order is there, the dishes are for whichever that will be.
    const isForNext = (waiting: WaitingLine) => waiting.isForNext || order.tab === null;
    desk.update({ waitingLines: waitingLines.filter((waiting) => !isForNext(waiting)) });
    const forNext = [...(facts.waitingLines ?? []), ...waitingLines.filter(isForNext)];
    show(createDesk({ ...facts, waitingLines: forNext }));
  }

  return {
    till,
    carousel,
    current: current as ReadableStore<OrderDesk>,
    state,
    isSaving: isSaving as ReadableStore<boolean>,
    openOrder,
    showNext,
    /** Goes on with what was left unsaved at a lock. */
    resume: (facts: Partial<DeskFacts>) => start(createDesk(facts)),
    /** What the screen tells the desks about the world around them. */
    surround(change: Partial<Surroundings>) {
      surroundings = { ...surroundings, ...change };
      const isActive = surroundings.isActive === true;
      const shown = current.get();
      for (const desk of new Set([shown, ...open.keys()]))
        desk.update({ ...change, isActive: isActive && desk === shown });
    },
    start(): Unsubscribe {
      isRunning = true;
      current.get().update({ isCurrent: true });
      start(current.get());
      return () => {
        isRunning = false;
        for (const desk of open.keys()) end(desk);
      };
    },
  };
}
