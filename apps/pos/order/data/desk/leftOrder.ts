import type { ReadableStore } from '@/lib/store';
import { getPosTab } from '@/tabs/data/posTabDrafts';
import { knownTabDrafts, recallTabDrafts } from '@/tabs/data/tabDraftWrites';
import { EMPTY_ORDER, type HeldOrder } from '../../model/heldOrder';
import { mergeLine } from '../../model/orderLines';
import { isSealed, isTableTicket } from '../../model/tab';
import type { DeskFacts, DeskState, DeskTill } from './deskState';
import { type KeptOrder, keepOrder, readKeptOrder } from './keptOrder';
import { hasUnsavedEdits, isAheadOfBackend, isKnownStored, standingOf } from './orderState';
import { announceUnsavedEdits } from './unsavedEdits';

/** As much of a desk as is needed here. */
type Desk = {
  till: DeskTill;
  state: ReadableStore<DeskState>;
  update(change: Partial<DeskFacts>): void;
  turnAwayDishes(): void;
};

/** A lock removes the order screen, and with it the desk, but does not end what the desk was doing. */
let lastClosed: Desk | null = null;

/** Android may kill the app at any time, and with it what is only on the screen. */
export function keepUnsavedOrder({ till, state }: Desk): void {
  const { order, saved, waitingLines } = state.get();
  const isUnsaved = isAheadOfBackend(state.get()) || standingOf(state.get()) === 'opening';
  const drafts = order.tab ? knownTabDrafts(order.tab.id) : [];
  const kept = isUnsaved || waitingLines.length > 0 ? { order, saved, waitingLines, drafts } : null;
  keepOrder(till.restaurant.id, kept).catch((error: unknown) =>
    console.warn('[Order] Could not keep the unsaved order', error),
  );
}

export function leaveDesk(desk: Desk): void {
  keepUnsavedOrder(desk);
  lastClosed = desk;
}

function takeUp(desk: Desk, order: HeldOrder, saved: HeldOrder): true {
  desk.update({ order, saved, createdTabId: order.tab?.id ?? null, loading: false });
  return true;
}

/** Only an order that was just being sent has dishes waiting for it. */
async function wasSent({ order: { tab }, waitingLines }: KeptOrder): Promise<boolean> {
  return waitingLines.length > 0 && tab !== null && getPosTab(tab.id).then(isSealed, () => false);
}

async function takeUpKeptOrder(desk: Desk, signal: AbortSignal): Promise<boolean> {
  const kept = await readKeptOrder(desk.till.restaurant.id).catch(() => null);
  if (!kept) return signal.aborted;
  const { order, saved, waitingLines } = kept;
  const isGone = await wasSent(kept);
  // As after a fire that was answered, they begin the next order, unless they were for a table.
  if (!signal.aborted && isGone && order.tab && !isTableTicket(order.tab))
    return takeUp(desk, { ...EMPTY_ORDER, lines: waitingLines.reduce(mergeLine, []) }, EMPTY_ORDER);

  const withWaiting = { ...order, lines: [...order.lines, ...waitingLines] };
  // Staff have opened another order meanwhile, or the first lines had not got their tab yet.
  if (signal.aborted || isGone || !order.tab) {
    announceUnsavedEdits(withWaiting, saved);
    keepUnsavedOrder(desk);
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
  closed?.turnAwayDishes();
  const last = closed?.state.get();
  if (!last || closed?.till.restaurant.id !== desk.till.restaurant.id || standingOf(last) === 'empty')
    return takeUpKeptOrder(desk, desk.beginLoad());
  // It may have got its tab, or its fire an answer, only after the lock.
  if (!last.order.tab || hasUnsavedEdits(last)) return takeUp(desk, last.order, last.saved);
  if (!isKnownStored(last)) announceUnsavedEdits(last.order, last.saved);
  return false;
}
