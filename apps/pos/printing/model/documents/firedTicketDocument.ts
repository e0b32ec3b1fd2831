import { type CheckoutRow, unpaidOrderOf } from '@/payments/model/checkoutRow';
import { checkoutDocument } from './orderDocuments';
import type { OrderPrintSnapshot, PrintDocument } from './printDocument';

/** A kitchen copy that the backend hands to the device that asked for it. Amounts are in minor units. */
export type FiredTicketPrint = {
  order_id: string;
  rush: boolean;
  /** As it was sent with the request to fire. */
  print_snapshot: OrderPrintSnapshot;
  result: Omit<CheckoutRow, 'order_id'> & { ticket_title: string; is_paid?: boolean };
};

export const firedDedupKey = (orderId: string) => `pos-fire:${orderId}`;

export function firedTicketDocument(print: FiredTicketPrint): PrintDocument {
  const { print_snapshot: snapshot, result } = print;
  const order = {
    ...snapshot,
    ticketTitle: result.ticket_title,
    placedAt: result.completed_at,
    items: print.rush ? snapshot.items.map((item) => ({ ...item, expedited: true })) : snapshot.items,
  };
  const fired = unpaidOrderOf({ ...result, order_id: print.order_id });
  const payment: typeof fired = result.is_paid ? { ...fired, paymentStatus: 'paid' } : fired;
  return {
    ...checkoutDocument('kitchen', order, payment),
    reference: result.ticket_title,
    dedupKey: firedDedupKey(print.order_id),
  };
}
