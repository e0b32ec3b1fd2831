import type { LooseRecord } from '@/lib/looseValues';
import { fulfillmentWords } from '@/printing/model/documents/fulfillmentWords';
import { storedOrderSnapshot } from '@/printing/model/documents/onlineOrderDocument';
import type { FeedLookups } from '@/printing/model/documents/onlineOrderItems';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import type { OrderType } from '@/tabs/model/tabTypes';

/**
 * A frozen snapshot with the contents of the order that was placed. They differ when the tab was edited while the
 * customer held its link, or while a payment was still on its way.
 */
export function placedOrderSnapshot(
  frozen: OrderPrintSnapshot,
  order: LooseRecord,
  lookups: FeedLookups,
): OrderPrintSnapshot {
  const placed = storedOrderSnapshot(order, lookups);
  const { items, subtotal, deliveryFee, note, delivery, ticketTitle, isTest } = placed;
  const type = order.fulfillment_type as OrderType;
  const hasCustomer = type === 'pickup' || type === 'delivery';
  // A table's link carries the note of its bill after the ticket's own.
  const keepsBillNote = Boolean(order.table_session_id) && frozen.note.startsWith(note);
  return {
    ...frozen,
    items,
    subtotal,
    deliveryFee,
    isTest,
    ticketTitle: frozen.ticketTitle && ticketTitle,
    fulfillment: fulfillmentWords[type],
    note: keepsBillNote ? frozen.note : note,
    delivery: hasCustomer && delivery ? { ...frozen.delivery, ...delivery } : undefined,
  };
}
