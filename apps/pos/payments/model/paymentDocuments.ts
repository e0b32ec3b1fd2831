import { problemSentence } from '@/lib/posErrorMessages';
import { checkoutDocument } from '@/printing/model/documents/orderDocuments';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import type { CheckoutPayment } from './checkoutPayment';

/** The payment with its receipt and, for an order that the kitchen has no paper of yet, its ticket. */
export function withDocuments(
  payment: CheckoutPayment,
  order: OrderPrintSnapshot,
  withTicket: boolean,
): CheckoutPayment {
  return {
    ...payment,
    receiptPrint: checkoutDocument('receipt', order, payment),
    kitchenPrint: withTicket ? checkoutDocument('kitchen', order, payment) : undefined,
  };
}

export function printingWarning(problem: unknown): string {
  const reason = problemSentence(problem, 'Unknown error');
  return `Payment completed. Printing needs attention: ${reason} Use the print buttons or Settings; do not repeat payment.`;
}
