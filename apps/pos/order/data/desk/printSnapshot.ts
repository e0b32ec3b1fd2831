import { loadTestMode } from '@/app/backend/testModeStore';
import type { PrintCapture } from '@/payments/data/checkouts/tabCheckout';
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

/**
 * The same, for an order that goes ahead with or without its print. Take it before the last save: by the time
 * that is answered the lease may be in doubt, and the order would reach the kitchen without paper.
 */
export function capturePrint(desk: OrderDesk): Promise<PrintCapture> {
  return prepareLinkSnapshot(desk).then(
    (snapshot) => ({ snapshot }),
    (problem: unknown) => ({ problem }),
  );
}
