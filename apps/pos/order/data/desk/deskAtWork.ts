import { foregroundTask } from '@/app/backend/foregroundTask';
import { keepTrying } from '@/app/backend/keepTrying';
import { onPosReconnect } from '@/app/backend/posConnection';
import { isStillAt, session } from '@/app/session/data/sessionStore';
import { backendNow } from '@/lib/backendTime';
import type { Unsubscribe } from '@/lib/listeners';
import { storeEffect } from '@/lib/storeEffect';
import { watchLinkStatus } from '@/payments/data/links/watchLinkStatus';
import { hasSendOffFailed } from '@/tabs/data/tabCalls';
import { reportUnsavedDraftWith } from '@/tabs/data/unsavedDraft';
import { showLargeFailure } from '@/ui/notices/showNotices';
import { isSealed, isTableTicket } from '../../model/tab';
import { releaseUnawaited } from '../lease/leaseCalls';
import { astrayIfStopped } from './astray';
import { type DeskState, NEXT_ORDER } from './deskState';
import { freeLeftOrder, leftOrderOf } from './handOver';
import type { OrderDesk } from './orderDesk';
import {
  hasUnsavedEdits,
  isAheadOfBackend,
  isInWork,
  isOwnOrder,
  isUnsettled,
  leasedTabId,
  may,
  orderStateOf,
  standingOf,
} from './orderState';
import { leaveRemovedOrder } from './switchingOrders';
import { watchUnheardFires } from './unheardFires';

// What a desk does by itself from when the order screen comes up until, behind a lock, all that staff have tapped is saved.

const ASK_AGAIN_MS = 2_000;

/** Ends what a lock has left running. */
const settlers = new WeakMap<OrderDesk, () => void>();

/** While the desk is busy, the answer may still come by itself. */
const unconfirmedTabIdOf = (state: DeskState) =>
  !state.busy && !state.loading && standingOf(state) === 'unconfirmed' ? state.unconfirmedTabId : null;

/**
 * A payment would be refused, and by then staff would have taken the money. It still collects an order that was placed
 * meanwhile by its timer.
 */
const isCheckoutTakenOver = (state: DeskState) =>
  orderStateOf(state) === 'checkout' &&
  state.order.tab?.status === 'open' &&
  ['locked', 'lost'].includes(state.lease.state);

const yieldingTabId = (state: DeskState) =>
  (state.isActive && may(state, 'yield') && state.order.tab?.id) || null;

const isInConflict = (state: DeskState) => standingOf(state) === 'conflict';

/** Staff are on another screen, and their last dishes may have come too late for an order that another till has changed. */
const refusedAsideTabId = (state: DeskState) => {
  const { isActive, isSaveRefused, interruption, order } = state;
  const isRefused = isSaveRefused || isInConflict(state);
  return (!isActive && isRefused && interruption === null && order.tab?.id) || null;
};

/** They read what it lacks, and find the stored order when they come back: its table's bill waits for that. */
function leaveRefused(desk: OrderDesk, signal: AbortSignal): undefined {
  const tabId = refusedAsideTabId(desk.state.get());
  if (!tabId) return;
  const look = async () => {
    const stored = await desk.readHeld(tabId, signal);
    if (!stored) return;
    if (stored.tab.status !== 'open') return void (await leaveRemovedOrder(desk));
    if (!isInConflict(desk.state.get())) return;
    desk.lock.forget();
    desk.showStored(stored);
  };
  keepTrying(look, signal, () => undefined);
}

function announceLostLease({ lease, interruption }: DeskState): undefined {
  // After a lock, staff read what became of their edits instead.
  if (lease.state !== 'lost' || !lease.message || interruption) return;
  showLargeFailure('Order editing paused', lease.message);
}

/** The order leaves the screen once its guest gets a link from another till. */
function followLink({ state, isLinkNews, leaveToLink }: OrderDesk): Unsubscribe | undefined {
  const tabId = yieldingTabId(state.get());
  if (!tabId) return;
  return watchLinkStatus(tabId, async ({ sent }) => {
    if (sent && (await isLinkNews(tabId)) && state.get().order.tab?.id === tabId) leaveToLink();
  });
}

function askUntilConfirmed(desk: OrderDesk): Unsubscribe | undefined {
  const tabId = unconfirmedTabIdOf(desk.state.get());
  if (!tabId) return;
  const asking = foregroundTask(async (signal) => {
    const stored = await desk.readHeld(tabId, signal);
    if (!stored) return;
    const wentThrough = stored.tab.status !== 'open' && hasSendOffFailed(tabId);
    // An open checkout still has to confirm its payment.
    if (wentThrough && !desk.state.get().checkoutQuote) await leaveRemovedOrder(desk);
    if (wentThrough) return;
    if (isSealed(stored.tab)) return desk.showStored(stored);
    desk.takeInTab(stored.tab);
    desk.update({ unconfirmedTabId: null });
  }, ASK_AGAIN_MS);
  asking.start();
  return asking.stop;
}

/**
 * Others need not wait for the lease of an order that was only visited to lapse. Nor must a table whose guests have
 * paid, for whoever opened a ticket there and took nothing.
 */
function letGoOfOrder({ state }: OrderDesk) {
  const { order, lease, isActive, visitedTabId } = state.get();
  if (!order.tab || !lease.hasOwned) return;
  // Not after a lock, which forgets the visit: the same staff go on with the order.
  const isHidden = !isActive && orderStateOf(state.get()) === 'rechecking';
  const wasVisited = isHidden && order.tab.id === visitedTabId;
  if (wasVisited || (isTableTicket(order.tab) && order.lines.length === 0))
    releaseUnawaited(order.tab.id, () => !hasUnsavedEdits(state.get()));
}

function unsavedDraft(state: DeskState) {
  const { tab } = state.order;
  return tab && isAheadOfBackend(state) ? { tab, draft: state.priced.draft } : null;
}

/** A lock removes the order screen. It does not end what the desk is doing, and this device's order stays its own. */
export function leaveScreen(desk: OrderDesk, leftAt = backendNow()): void {
  const { order, busy, comingOrder, interruption } = desk.state.get();
  const ownTabId = isOwnOrder(desk.state.get()) ? (order.tab?.id ?? null) : null;
  desk.lock.forget();
  desk.update({
    interruption: interruption ?? { by: 'lock', at: leftAt },
    ownTabId,
    visitedTabId: null,
    checkoutQuote: null,
    error: '',
  });
  if (busy) return;
  desk.update({ loading: true, nextOrder: NEXT_ORDER });
  if (comingOrder) desk.turnAwayDishes(NEXT_ORDER);
}

/** Behind the PIN pad, the desk first saves what staff have tapped. */
function lockAway(desk: OrderDesk, stops: Unsubscribe[]) {
  const state = desk.state.get();
  const { busy, comingOrder, interruption } = state;
  desk.loads.cancel();
  desk.update({
    isActive: false,
    // A new order that is being opened still comes up, and so does what another screen has handed over.
    astray: busy ? state.astray : astrayIfStopped(state),
    interruption: interruption ?? { by: 'lock', at: backendNow() },
    visitedTabId: null,
    checkoutQuote: null,
  });
  if (comingOrder && !busy) {
    desk.awaitHandedOrder(null);
    desk.turnAwayDishes();
  }
  function settle() {
    settlers.delete(desk);
    for (const stop of stops) stop();
    leaveScreen(desk);
  }
  settlers.set(desk, settle);
  const settleIfDone = () => {
    const isDone = !isUnsettled(desk.state.get()) || !isStillAt(desk.till.restaurant.id);
    if (isDone) settlers.get(desk)?.();
  };
  // Not at once: a dish that had to wait is then on its way to the order.
  const settleSoon = () => void Promise.resolve().then(settleIfDone);
  stops.push(desk.state.subscribe(settleSoon), session.subscribe(settleSoon));
  settleIfDone();
}

/** Called whenever the order screen comes up. `follow` keeps what the desk needs current, as long as it works. */
export function startDesk(desk: OrderDesk, follow?: () => Unsubscribe): Unsubscribe {
  const { state, lock, update } = desk;
  /** It hides the order's lines, and what failed for want of a connection or the lease can now be tried again. */
  const clearError = () => update({ error: '' });

  settlers.get(desk)?.();
  reportUnsavedDraftWith(() => unsavedDraft(state.get()));
  const stops = [
    ...(follow ? [follow()] : []),
    desk.startSaving(),
    watchUnheardFires(desk.till.restaurant.id),
    lock.subscribe(() => update({})),
    onPosReconnect(clearError),
    storeEffect(
      state,
      ({ lease }) => [lease.editable],
      ({ lease }) => void (lease.editable && clearError()),
    ),
    storeEffect(
      state,
      (now) => [leasedTabId(now), now.unaskedTabId, now.isActive],
      (now) => {
        lock.follow(leasedTabId(now), now.unaskedTabId === null);
        update({});
        return () => lock.follow(null);
      },
    ),
    storeEffect(
      state,
      (now) => [isInWork(now)],
      (now) => (isInWork(now) ? () => letGoOfOrder(desk) : undefined),
    ),
    storeEffect(state, ({ lease }) => [lease.state === 'lost', lease.message], announceLostLease),
    storeEffect(
      state,
      (now) => [leftOrderOf(now)?.tab?.id],
      () => freeLeftOrder(desk),
    ),
    storeEffect(
      state,
      (now) => [yieldingTabId(now)],
      () => followLink(desk),
    ),
    storeEffect(
      state,
      // Asked at once when a checkout is closed.
      (now) => [unconfirmedTabIdOf(now), now.checkoutQuote === null],
      () => askUntilConfirmed(desk),
    ),
    storeEffect(
      state,
      (now) => [refusedAsideTabId(now)],
      (_, signal) => leaveRefused(desk, signal),
    ),
    storeEffect(
      state,
      (now) => [isCheckoutTakenOver(now)],
      (now) => void (isCheckoutTakenOver(now) && desk.stopCheckout('This order was taken over elsewhere.')),
    ),
  ];
  return () => lockAway(desk, stops);
}
