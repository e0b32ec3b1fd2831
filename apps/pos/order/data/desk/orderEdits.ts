import { errorMessage } from '@/lib/errors';
import type { Unsubscribe } from '@/lib/listeners';
import { storeEffect } from '@/lib/storeEffect';
import type { ItemDiscount } from '@/tabs/model/itemDiscount';
import { replaceLine, withLineDiscount, withLineQuantity } from '@/tabs/model/orderLines';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { showLargeFailure } from '@/ui/notices/showNotices';
import type { HeldOrder } from '../../model/heldOrder';
import { acceptsEdits, acceptsLines, mustLinesWait, refusalOf, withLine } from './deskState';
import { ensureActiveTab } from './newOrders';
import type { OrderDesk } from './orderDesk';

/** The first lines show at once, and open a tab behind them. */
export async function openTabForLines(desk: OrderDesk): Promise<void> {
  try {
    await ensureActiveTab(desk);
  } catch (error) {
    // Every line on the screen was waiting for this same tab.
    if (!desk.state.get().order.tab) desk.changeOrder({ lines: [] });
    desk.update({ error: errorMessage(error, 'The item could not be added to the tab.') });
  }
}

/** While the desk is busy the line waits, and goes on the order that is there afterwards. */
export async function addItemToTab(
  desk: OrderDesk,
  line: TabDraftItem,
  { mergeable = false } = {},
): Promise<void> {
  const state = desk.state.get();
  if (!acceptsLines(state)) {
    desk.update({ waitingLines: [...state.waitingLines, { line, mergeable }] });
    if (!mustLinesWait(state)) desk.dropWaitingLines();
    return;
  }
  const { order } = state;
  desk.update({ order: { ...order, lines: withLine(order.lines, { line, mergeable }) }, error: '' });
  await openTabForLines(desk);
}

export function serveWaitingLines(desk: OrderDesk): Unsubscribe {
  return storeEffect(
    desk.state,
    (state) => [mustLinesWait(state), state.waitingLines],
    (state) => {
      const { waitingLines } = state;
      if (mustLinesWait(state) || waitingLines.length === 0) return undefined;
      if (!acceptsLines(state)) return void desk.dropWaitingLines();
      desk.update({ waitingLines: [] });
      for (const { line, mergeable } of waitingLines) void addItemToTab(desk, line, { mergeable });
      return undefined;
    },
  );
}

/** Answers false, and says why, where the till can't take the change: whatever it was made in should stay open. */
export function editOrder(desk: OrderDesk, change: Partial<Omit<HeldOrder, 'tab' | 'sealedDraft'>>): boolean {
  const state = desk.state.get();
  if (!acceptsEdits(state)) {
    showLargeFailure('Order not changed', refusalOf(state));
    return false;
  }
  desk.changeOrder(change);
  return true;
}

export function editLine(
  desk: OrderDesk,
  lineId: string,
  change: (line: TabDraftItem) => TabDraftItem,
): boolean {
  const { lines } = desk.state.get().order;
  const line = lines.find(({ id }) => id === lineId);
  return !line || editOrder(desk, { lines: replaceLine(lines, { ...change(line), id: lineId }) });
}

export function removeTabItem(desk: OrderDesk, lineId: string): void {
  editOrder(desk, { lines: desk.state.get().order.lines.filter(({ id }) => id !== lineId) });
}

export function setTabItemQuantity(desk: OrderDesk, lineId: string, quantity: number): void {
  editLine(desk, lineId, (line) => withLineQuantity(line, quantity));
}

export function toggleTabItemExpedite(desk: OrderDesk, lineId: string): void {
  editLine(desk, lineId, (line) => ({ ...line, expedited: !line.expedited }));
}

export function saveTabItemDiscount(desk: OrderDesk, lineId: string, discount: ItemDiscount): boolean {
  return editLine(desk, lineId, (line) => withLineDiscount(line, discount));
}
