import { loadTestMode } from '@/app/backend/testModeStore';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import { draftPrintSnapshot } from '../draftPrintSnapshot';
import type { OrderDesk } from './orderDesk';

/** Freezes the current order for printing. */
export async function prepareLinkSnapshot({ state, till }: OrderDesk): Promise<OrderPrintSnapshot> {
  const { order, priced, lease, menu } = state.get();
  if (!lease.editable)
    throw new Error('Tab editing is paused. Wait for ownership before starting payment or printing.');
  if (!order.tab || !menu) throw new Error('Order context is unavailable.');
  return draftPrintSnapshot(till, menu, {
    tab: order.tab,
    items: priced.draft.items,
    note: order.note,
    isTest: await loadTestMode(till.restaurant.id),
    subtotal: priced.netSubtotalMinor,
    deliveryFee: priced.deliveryFeeMinor,
  });
}
