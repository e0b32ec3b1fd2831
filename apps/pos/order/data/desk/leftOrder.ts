import { type ForegroundTask, foregroundTask } from '@/app/backend/foregroundTask';
import { backendNow } from '@/lib/backendTime';
import type { ReadableStore } from '@/lib/store';
import { wentThroughUnheard } from '@/payments/data/checkouts/unsettledCheckouts';
import { mayStillArrive } from '@/payments/data/owedPrints';
import { announceLateOrder } from '@/payments/data/paymentPrints';
import { getPosTab } from '@/tabs/data/posTabDrafts';
import { mayStillFire } from '@/tabs/data/tabCalls';
import { isTabDraftRetired, knownTabDrafts, recallTabDrafts } from '@/tabs/data/tabDraftWrites';
import { EMPTY_ORDER, type HeldOrder, withTabDetails } from '../../model/heldOrder';
import { mergeLine } from '../../model/orderLines';
import { isSealed, isTableTicket, type Tab } from '../../model/tab';
import { posTabTitle } from '../../model/tabTitles';
import type { DeskFacts, DeskState, DeskTill } from './deskState';
import { type KeptOrder, keepOrder, readKeptOrder } from './keptOrder';
import { hasUnsavedEdits, isAheadOfBackend, isKnownStored, standingOf } from './orderState';
import { announceUnsavedEdits } from './unsavedEdits';

const ASK_PAUSE_MS = 5_000;

/** As much of a desk as is needed here. */
type Desk = {
  till: DeskTill;
  state: ReadableStore<DeskState>;
  update(change: Partial<DeskFacts>): void;
  turnAwayDishes(change?: Partial<DeskFacts>): void;
};

/** A lock removes the order screen, and with it the desk, but does not end what the desk was doing. */
let lastClosed: Desk | null = null;

/** Android may kill the app at any time, and with it what is only on the screen. */
export async function keepUnsavedOrder({ till, state }: Desk): Promise<void> {
  const { order, saved, waitingLines, loading } = state.get();
  const standing = standingOf(state.get());
  // What was kept last may still be waiting to be taken up.
  if (loading && standing === 'empty' && waitingLines.length === 0) return;
  const isUnconfirmed = standing === 'unconfirmed';
  const isUnsaved = isAheadOfBackend(state.get()) || standing === 'opening' || waitingLines.length > 0;
  const drafts = order.tab ? knownTabDrafts(order.tab.id) : [];
  const kept = isUnsaved || isUnconfirmed ? { order, saved, waitingLines, isUnconfirmed, drafts } : null;
  await keepOrder(till.restaurant.id, kept).catch((error: unknown) =>
    console.warn('[Order] Could not keep the unsaved order', error),
  );
}

export function leaveDesk(desk: Desk): void {
  void keepUnsavedOrder(desk);
  lastClosed = desk;
}

function takeUp(desk: Desk, order: HeldOrder, saved: HeldOrder): true {
  desk.update({ order, saved, createdTabId: order.tab?.id ?? null, loading: false });
  return true;
}

/** The tab as it is now, if more than saves may have been sent for it. */
async function changedTab({ order: { tab }, waitingLines, isUnconfirmed }: KeptOrder): Promise<Tab | null> {
  // Only an order that was just being sent has dishes waiting for it.
  const wasSent = isUnconfirmed || waitingLines.length > 0;
  return tab && wasSent ? getPosTab(tab.id).catch(() => null) : null;
}

/** Staff who find it neither on the screen nor among the open orders would ring it up again. */
async function announceIfUnheard(restaurantId: string, tab: Tab) {
  if (tab.status === 'closed' && !(await wentThroughUnheard(restaurantId, tab.id)))
    announceLateOrder(posTabTitle(tab));
}

/** The orders that left the screen while a fire of theirs could still arrive. */
const followed = new Map<string, ForegroundTask>();

/** Staff believe that it is still open, and would ring it up again. */
function followSentOrder(restaurantId: string, left: Tab) {
  const leftAt = backendNow();
  const asking = foregroundTask(async (signal) => {
    if (!mayStillArrive(leftAt)) return asking.stop();
    const tab = await getPosTab(left.id, signal);
    if (!isSealed(tab)) return;
    asking.stop();
    if (tab.status === 'open') announceLateOrder(posTabTitle(tab), true);
    else await announceIfUnheard(restaurantId, tab);
  }, ASK_PAUSE_MS);
  followed.set(left.id, asking);
  asking.start();
}

/** Called as an order leaves the screen for the next one, or for none. */
export function followLeftOrder(restaurantId: string, left: Tab | null, next: Tab | null): void {
  if (next) followed.get(next.id)?.stop();
  const isLeft = left !== null && left.id !== next?.id && !isTabDraftRetired(left.id);
  if (isLeft && mayStillFire(left.id)) followSentOrder(restaurantId, left);
}

async function takeUpKeptOrder(desk: Desk, signal: AbortSignal, isAnswered: boolean): Promise<boolean> {
  const { restaurant } = desk.till;
  const kept = await readKeptOrder(restaurant.id).catch(() => null);
  if (!kept) return signal.aborted;
  const { waitingLines } = kept;
  const tab = await changedTab(kept);
  const order = tab ? withTabDetails(kept.order, tab) : kept.order;
  const saved = tab ? withTabDetails(kept.saved, tab) : kept.saved;
  if (tab && !isAnswered) void announceIfUnheard(restaurant.id, tab);
  // One that waits for its timer can still be shown.
  const isGone = tab !== null && isSealed(tab) && (tab.status !== 'open' || waitingLines.length > 0);
  // As after a fire that was answered, they begin the next order, unless they were for a table.
  if (!signal.aborted && isGone && waitingLines.length > 0 && !isTableTicket(tab))
    return takeUp(desk, { ...EMPTY_ORDER, lines: waitingLines.reduce(mergeLine, []) }, EMPTY_ORDER);

  const withWaiting = { ...order, lines: [...order.lines, ...waitingLines] };
  // Staff have opened another order meanwhile, or the first lines had not got their tab yet.
  if (signal.aborted || isGone || !order.tab) {
    announceUnsavedEdits(withWaiting, saved);
    void keepUnsavedOrder(desk);
    if (kept.isUnconfirmed && order.tab && !isGone) followSentOrder(restaurant.id, order.tab);
    return signal.aborted;
  }
  announceUnsavedEdits(withWaiting, order);
  recallTabDrafts(order.tab.id, kept.drafts);
  return takeUp(desk, order, saved);
}

/** Carries on with what could not be saved before a lock or a restart, and answers whether nothing else is to load. */
export async function takeUpLeftOrder(desk: Desk & { beginLoad(): AbortSignal }): Promise<boolean> {
  const closed = lastClosed;
  lastClosed = null;
  const last = closed?.till.restaurant.id === desk.till.restaurant.id ? closed.state.get() : null;
  const standing = last && standingOf(last);
  const isKept = standing === 'empty' || standing === 'unconfirmed';
  // Those that waited for an order that was being sent are kept with it.
  closed?.turnAwayDishes(isKept ? { waitingLines: [] } : {});
  if (!last || isKept) return takeUpKeptOrder(desk, desk.beginLoad(), standing === 'empty');
  // It may have got its tab, or its fire an answer, only after the lock.
  if (!last.order.tab || hasUnsavedEdits(last)) return takeUp(desk, last.order, last.saved);
  if (!isKnownStored(last)) announceUnsavedEdits(last.order, last.saved);
  return false;
}
