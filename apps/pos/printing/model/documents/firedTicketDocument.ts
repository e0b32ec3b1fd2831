import { type UnpaidRow, unpaidOrderOf } from './checkoutRow';
import { kitchenDocument } from './orderDocuments';
import type { OrderPrintSnapshot, PrintDocument } from './printDocument';

/** A kitchen copy that the backend hands to the device that asked for it. Amounts are in minor units. */
export type FiredTicketPrint = {
  order_id: string;
  rush: boolean;
  /** As it was sent with the request to fire. */
  print_snapshot: OrderPrintSnapshot;
  result: Omit<UnpaidRow, 'order_id'> & { ticket_title: string };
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
  return {
    ...kitchenDocument(order, unpaidOrderOf({ ...result, order_id: print.order_id })),
    reference: result.ticket_title,
    dedupKey: firedDedupKey(print.order_id),
    firedAt: result.completed_at,
  };
}
