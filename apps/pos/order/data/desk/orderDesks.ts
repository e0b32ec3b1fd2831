import { joined, type Unsubscribe } from '@/lib/listeners';
import { createStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { createLiveMenu } from '@/menu/data/liveMenu';
import { unsavedDrafts } from '@/tabs/data/unsavedDraft';
import type { Tab } from '@/tabs/model/tab';
import type { TabDraft } from '@/tabs/model/tabDraft';
import { showFailure } from '@/ui/notices/showNotices';
import { EMPTY_ORDER, heldOrderOf } from '../../model/heldOrder';
import { createOrderCarousel } from '../orderCarousel';
import { type DeskFacts, type DeskState, type DeskTill, hasWork, type Surroundings } from './deskState';
import { factsOf, type KeptOrder, type KeptOrders, keepOrders } from './keptOrders';
import { createOrderDesk, DRAFT_UNAVAILABLE, type OrderDesk } from './orderDesk';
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
  'checkoutPrices',
] as const;

/** What ends for a desk as staff leave it. */
const OUT_OF_SIGHT = { isCurrent: false, isCheckoutDue: false, checkoutPrices: null };

const isLeft = ({ state }: OrderDesk) => !state.get().isCurrent;
const isTaken = ({ state }: OrderDesk) => state.get().lease.state === 'taken';
const hasTurn = ({ state }: OrderDesk) => state.get().hasTurn;

function needsLease({ state }: OrderDesk): boolean {
  const { order, isCheckoutDue, checkoutPrices } = state.get();
  return order.tab !== null && (hasWork(state.get()) || isCheckoutDue || checkoutPrices !== null);
}

/**
 * Every order has a desk of its own for as long as it is open at this till. One of them is on the screen. Those that staff
 * have left go on until all of their order is stored, whichever screen is up, and behind the PIN pad.
 */
export function createOrderDesks(firstTill: DeskTill, kept: KeptOrders) {
  let till = firstTill;
  const menu = createLiveMenu(till.restaurant.id);
  const carousel = createOrderCarousel(till.restaurant.id, (tab) => current.get().takeInTab(tab));
  /** Those that are at work. */
  const open = new Map<OrderDesk, Unsubscribe>();
  /** The desk that each staff member is at, for their next PIN. */
  const seats = new Map<string, OrderDesk>();
  /** Where staff were as they opened the order on the screen. If it has ended before it could be read, they are back there. */
  let cameFrom: OrderDesk | null = null;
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
    const desk = createOrderDesk(at, { menu, carousel, openOrder, showNext, end });
    desk.update({ ...surroundings, isActive: false, ...facts });
    return desk;
  }

  /** The desk of an order, at work or not. For one that was gone a new desk asks again. */
  function deskAt(tab: Tab | null | undefined) {
    const isThere = ({ order, lease }: DeskState) => order.tab?.id === tab?.id && lease.state !== 'lost';
    return (
      tab && [...open.keys(), ...seats.values(), cameFrom].find((desk) => desk && isThere(desk.state.get()))
    );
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

  function stop(desk: OrderDesk) {
    const stopWork = open.get(desk);
    open.delete(desk);
    stopWork?.();
  }

  function follow(): undefined {
    shareLease();
    for (const desk of open.keys()) if (isLeft(desk) && !hasWork(desk.state.get())) stop(desk);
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

  /** Brings up the desk of the order, which has yet to read it unless it is at work. */
  function openOrder(tab: Tab, preview?: TabDraft): OrderDesk {
    const last = current.get();
    const desk = deskAt(tab) ?? createDesk();
    const order = preview ? heldOrderOf(tab, preview) : { ...EMPTY_ORDER, tab };
    if (open.has(desk)) desk.takeInTab(tab);
    else desk.update({ order, loading: true, hasTurn: false, error: '' });
    // Staff may be back at their own order, from a look at another.
    const from = last.state.get().loading ? (cameFrom ?? last) : last;
    cameFrom = from === desk ? null : from;
    return show(desk);
  }

  /** Brings up an order as staff left it. It may have been changed since. */
  function showAgain(desk: OrderDesk): void {
    cameFrom = null;
    if (!open.has(desk)) desk.update({ loading: desk.state.get().order.tab !== null });
    show(desk);
  }

  /** The desk of an order from before a restart, which two of the staff may have been at. What was not stored yet goes on. */
  function recall(keptOrder: KeptOrder): OrderDesk {
    const desk = deskAt(keptOrder.order.tab) ?? createDesk();
    if (open.has(desk)) return desk;
    desk.update(factsOf(keptOrder));
    if (hasWork(desk.state.get())) start(desk);
    return desk;
  }

  /** Staff go on at a new desk, with what they have tapped for the next guest. They may have gone to a third one by now. */
  function showNext(desk: OrderDesk, order = EMPTY_ORDER): void {
    const { waitingLines, isCurrent } = desk.state.get();
    desk.update({ waitingLines: waitingLines.filter(({ isForNext }) => !isForNext) });
    const forNext = waitingLines.filter(({ isForNext }) => isForNext);
    const next = createDesk({ order, waitingLines: forNext }, desk.till);
    if (isCurrent) return void show(next);
    // Whoever was at it as the till was locked finds this one.
    if (seats.get(desk.till.staff.id) === desk) seats.set(desk.till.staff.id, next);
    if (hasWork(next.state.get())) start(next);
  }

  /** A desk ends with its order. Whoever was at it has an empty one next. */
  function end(desk: OrderDesk): void {
    stop(desk);
    const { isCurrent, loading } = desk.state.get();
    if (isCurrent && loading && cameFrom) {
      showFailure('Could not open ticket', new Error(DRAFT_UNAVAILABLE));
      showAgain(cameFrom);
    } else if (isCurrent || seats.get(desk.till.staff.id) === desk) showNext(desk);
    if (cameFrom === desk) cameFrom = null;
    for (const [staffId, seat] of seats) if (seat === desk) seats.delete(staffId);
    follow();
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

  menu.state.subscribe(() => surround({ menu: menu.state.get().snapshot }));
  start(current.get());
  for (const [staffId, { left = [], ...own }] of Object.entries(kept)) {
    seats.set(staffId, recall(own));
    left.forEach(recall);
  }

  return {
    get till() {
      return till;
    },
    menu,
    carousel,
    current: current as ReadableStore<OrderDesk>,
    state,
    needPrices: needPrices as ReadableStore<boolean>,
    openOrder,
    sitDown,
    surround,
    leave,
    end() {
      for (const desk of open.keys()) stop(desk);
    },
  };
}
