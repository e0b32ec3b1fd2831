/** What a receipt or a ticket says of an order's payment, or of one that is still to come. */
export type PrintedPayment = {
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
};
