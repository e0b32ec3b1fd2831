import { documentRows } from './documentRows';
import { fulfillmentPrintType } from './fulfillmentWords';
import { type DocumentKind, type OrderPrintSnapshot, type PrintDocument, rowLines } from './printDocument';
import type { PrintedPayment } from './printedPayment';

export const kitchenDedupKey = (orderId: string) => `cash-kitchen:${orderId}`;
/** Of the tickets that staff print from the kitchen's display, each of which adds the time. */
export const displayDedupKey = (orderId: string) => `kds:${orderId}`;

export function orderDocument(
  kind: DocumentKind,
  order: OrderPrintSnapshot,
  payment: PrintedPayment,
): PrintDocument {
  const kitchen = kind === 'kitchen';
  if (kitchen && order.items.length === 0) throw new Error('There are no items to print.');
  const rows = documentRows(order, payment, kitchen);
  return {
    restaurantId: order.restaurantId,
    kind,
    reference: payment.orderNumber,
    printType: fulfillmentPrintType(order.fulfillment),
    dedupKey: kitchen ? kitchenDedupKey(payment.orderId) : `receipt:${payment.transactionId}`,
    rows,
    lines: rowLines(rows),
  };
}

/** A receipt or ticket that carries what it was made from, so that it can be rebuilt when it is sent. */
export function checkoutDocument(
  kind: DocumentKind,
  order: OrderPrintSnapshot,
  payment: PrintedPayment,
): PrintDocument {
  return { ...orderDocument(kind, order, payment), checkout: { order, payment } };
}

/** The customer copy. */
export const receiptDocument = (order: OrderPrintSnapshot, payment: PrintedPayment) =>
  orderDocument('receipt', order, payment);

export const kitchenDocument = (order: OrderPrintSnapshot, payment: PrintedPayment) =>
  orderDocument('kitchen', order, payment);
