import type { PrintDocument } from '@/printing/model/documents/printDocument';

/** The result of a completed or deferred charge. */
export type CheckoutPayment = {
  orderId: string;
  orderNumber: string;
  /** Empty for an order sent to the kitchen unpaid. */
  transactionId: string;
  currency: string;
  chargeAmountMinor: number;
  cashReceivedAmountMinor: number;
  changeGivenAmountMinor: number;
  tipAmountMinor: number;
  taxAmountMinor: number;
  discountAmountMinor: number;
  serviceChargeAmountMinor: number;
  totalAmountMinor: number;
  completedAt: string;
  staffName: string;
  /** Display text, such as "Cash", "Card (external)" or "Pay later". */
  paymentMethod: string;
  /** Absent counts as paid. */
  paymentStatus?: 'paid' | 'unpaid' | 'refunded';
  feeAmountMinor: number;
  /** Of a paid link: the order had gone to the kitchen before, with a ticket of its own. */
  wasInKitchen?: boolean;
  receiptPrint?: PrintDocument;
  kitchenPrint?: PrintDocument;
  /** Why printing could not be prepared. The payment stands. */
  printWarning?: string;
};
