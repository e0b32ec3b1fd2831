import { loadTestMode } from '@/backend/testModeStore';
import type { PrintCapture } from '@/payments/data/checkouts/tabCheckout';
import { draftPrintSnapshot } from '@/printing/data/draftPrintSnapshot';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import type { OrderDesk } from './orderDesk';
import { saveToSend } from './saveToSend';

async function freezeOrder({ state, till }: OrderDesk): Promise<OrderPrintSnapshot> {
  const { order, priced, menu } = state.get();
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

/** Freezes the current order for the prints of a payment link, which asks the guest for the stored total. */
export async function prepareLinkSnapshot(desk: OrderDesk): Promise<OrderPrintSnapshot> {
  if (!desk.state.get().lease.editable)
    throw new Error('Tab editing is paused. Wait for ownership before starting payment or printing.');
  await saveToSend(desk);
  return freezeOrder(desk);
}

/** Freezes an order that goes ahead with or without its print. */
export function capturePrint(desk: OrderDesk): Promise<PrintCapture> {
  return freezeOrder(desk).then(
    (snapshot) => ({ snapshot }),
    (problem: unknown) => ({ problem }),
  );
}
