import type { PrintDocument } from '@/printing/model/documents/printDocument';
import type { PrintedPayment } from '@/printing/model/documents/printedPayment';

/** The result of a completed or deferred charge. */
export type CheckoutPayment = PrintedPayment & {
  /** Of a paid link, where the backend says: the order had gone to the kitchen before, with a ticket of its own. */
  wasInKitchen?: boolean;
  receiptPrint?: PrintDocument;
  kitchenPrint?: PrintDocument;
  /** Why printing could not be prepared. The payment stands. */
  printWarning?: string;
};
