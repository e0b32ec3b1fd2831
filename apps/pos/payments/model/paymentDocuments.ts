import { problemSentence } from '@/lib/posErrorMessages';
import { orderDocument } from '@/printing/model/documents/orderDocuments';
import type {
  DocumentKind,
  OrderPrintSnapshot,
  PrintDocument,
} from '@/printing/model/documents/printDocument';
import type { CheckoutPayment } from './checkoutPayment';

/** A receipt or ticket that carries what it was made from, so that it can be rebuilt when it is sent. */
export function checkoutDocument(
  kind: DocumentKind,
  order: OrderPrintSnapshot,
  payment: CheckoutPayment,
): PrintDocument {
  return { ...orderDocument(kind, order, payment), checkout: { order, payment } };
}

export function printingWarning(problem: unknown): string {
  const reason = problemSentence(problem, 'Unknown error');
  return `Payment completed. Printing needs attention: ${reason} Use the print buttons or Settings; do not repeat payment.`;
}
