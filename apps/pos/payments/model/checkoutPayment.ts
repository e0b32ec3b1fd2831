import type { PrintDocument } from '@/printing/model/documents/printDocument';
import type { PrintedPayment } from '@/printing/model/documents/printedPayment';

/** The result of a completed or deferred charge. */
export type CheckoutPayment = PrintedPayment & {
  receiptPrint?: PrintDocument;
  kitchenPrint?: PrintDocument;
  /** Why printing could not be prepared. The payment stands. */
  printWarning?: string;
};
