import { backendNow } from '@/lib/backendTime';
import { type LooseRecord, objects, text } from '@/lib/looseValues';
import type { KitchenOrderRow } from '@/tabs/model/kitchenFeed';
import type { KitchenAction } from './prepStatus';

/** How long a ticket stays up after its last item is ready. */
export const UNDO_WINDOW_MS = 5_000;

function statusAfter(item: LooseRecord, change: KitchenAction): unknown {
  if (change.action === 'item_status') return item.id === change.itemId ? change.itemStatus : item.kds_status;
  return change.action === 'complete' ? 'ready' : 'pending';
}

/** The row as it will be once the backend has applied the action. */
export function optimisticKitchenOrder(
  row: KitchenOrderRow,
  change: KitchenAction,
  now = backendNow(),
): KitchenOrderRow {
  if (change.action === 'accept') return { ...row, status: 'accepted', kds_pending: true };
  const items = objects(row.order_items).map((item) => {
    const status = statusAfter(item, change);
    return status === item.kds_status ? item : { ...item, kds_status: status };
  });
  const allReady = items.length > 0 && items.every((item) => item.kds_status === 'ready');
  const completedAt = text(row.kds_completed_at) || new Date(now + UNDO_WINDOW_MS).toISOString();
  return { ...row, order_items: items, kds_pending: true, kds_completed_at: allReady ? completedAt : null };
}
