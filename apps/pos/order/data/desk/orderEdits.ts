import type { ItemDiscount } from '@/item-config/model/itemDiscount';
import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import { errorMessage } from '@/lib/errors';
import type { HeldOrder } from '../../model/heldOrder';
import { mergeLine, replaceLine, withLineDiscount, withLineQuantity } from '../../model/orderLines';
import type { DeskState } from './deskState';
import { ensureActiveTab } from './newOrders';
import type { OrderDesk } from './orderDesk';

/**
 * Taps go on counting while the first claim of a tab that they have just opened is under way. They stop while the
 * order is being fired or voided, which would take the line off the screen unsent.
 */
export function acceptsLines({ loading, busy, lease, order, createdTabId }: DeskState): boolean {
  const isFirstClaim = order.tab?.id === createdTabId && !lease.hasOwned && lease.state === 'checking';
  return !loading && !busy && (lease.editable || isFirstClaim);
}

/** Firing a scheduled ticket again saves nothing first, so a change to it would never reach the kitchen. */
function refuseIfScheduled(desk: OrderDesk): boolean {
  if (!desk.state.get().order.tab?.fireScheduledAt) return false;
  desk.update({ error: 'This ticket is scheduled to fire and can no longer be changed.' });
  return true;
}

/** The first line shows at once, and opens a tab behind it. */
export async function addItemToTab(
  desk: OrderDesk,
  line: TabDraftItem,
  { mergeable = false } = {},
): Promise<void> {
  const state = desk.state.get();
  if (!acceptsLines(state) || refuseIfScheduled(desk)) return;
  const { order } = state;
  const lines = mergeable ? mergeLine(order.lines, line) : [...order.lines, line];
  desk.update({ order: { ...order, lines }, error: '' });
  try {
    await ensureActiveTab(desk);
  } catch (error) {
    // Every line on the screen was waiting for this same tab.
    if (!desk.state.get().order.tab) desk.changeOrder({ lines: [] });
    desk.update({ error: errorMessage(error, 'The item could not be added to the tab.') });
  }
}

/** Answers false, and changes nothing, while this device may not edit the order. */
export function editOrder(desk: OrderDesk, change: Partial<Omit<HeldOrder, 'tab' | 'kind'>>): boolean {
  if (!desk.state.get().lease.editable || refuseIfScheduled(desk)) return false;
  desk.changeOrder(change);
  return true;
}

export function editLine(
  desk: OrderDesk,
  lineId: string,
  change: (line: TabDraftItem) => TabDraftItem,
): void {
  const { lines } = desk.state.get().order;
  const line = lines.find(({ id }) => id === lineId);
  if (line) editOrder(desk, { lines: replaceLine(lines, { ...change(line), id: lineId }) });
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

export function saveTabItemDiscount(desk: OrderDesk, lineId: string, discount: ItemDiscount): void {
  editLine(desk, lineId, (line) => withLineDiscount(line, discount));
}
