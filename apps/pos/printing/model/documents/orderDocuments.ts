import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import { documentRows } from './documentRows';
import { fulfillmentPrintType } from './fulfillmentWords';
import { type DocumentKind, type OrderPrintSnapshot, type PrintDocument, rowLines } from './printDocument';

export function orderDocument(
  kind: DocumentKind,
  order: OrderPrintSnapshot,
  payment: CheckoutPayment,
): PrintDocument {
  const kitchen = kind === 'kitchen';
  if (kitchen && order.items.length === 0) throw new Error('There are no items to print.');
  const rows = documentRows(order, payment, kitchen);
  return {
    restaurantId: order.restaurantId,
    kind,
    reference: payment.orderNumber,
    printType: fulfillmentPrintType(order.fulfillment),
    dedupKey: kitchen ? `cash-kitchen:${payment.orderId}` : `receipt:${payment.transactionId}`,
    rows,
    lines: rowLines(rows),
  };
}

/** The customer copy. */
export const receiptDocument = (order: OrderPrintSnapshot, payment: CheckoutPayment) =>
  orderDocument('receipt', order, payment);

export const kitchenDocument = (order: OrderPrintSnapshot, payment: CheckoutPayment) =>
  orderDocument('kitchen', order, payment);
