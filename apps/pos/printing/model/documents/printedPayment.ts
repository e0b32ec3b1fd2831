import { z } from 'zod';
import { amount, optionalAmount, optionalText } from '@/lib/answers';

/** What a receipt or a ticket says of an order's payment, or of one that is still to come. Read as a `checkoutRow` is. */
export const printedPayment = z.object({
  orderId: z.string(),
  orderNumber: z.coerce.string(),
  /** Empty for an order sent to the kitchen unpaid. */
  transactionId: z.string(),
  currency: z.string(),
  chargeAmountMinor: optionalAmount,
  cashReceivedAmountMinor: optionalAmount,
  changeGivenAmountMinor: optionalAmount,
  tipAmountMinor: optionalAmount,
  taxAmountMinor: optionalAmount,
  discountAmountMinor: optionalAmount,
  serviceChargeAmountMinor: optionalAmount,
  totalAmountMinor: amount,
  completedAt: z.string(),
  staffName: optionalText,
  /** Display text, such as "Cash", "Card (external)" or "Pay later". */
  paymentMethod: optionalText,
  /** Absent counts as paid. */
  paymentStatus: z.enum(['paid', 'unpaid', 'refunded']).optional().catch(undefined),
  feeAmountMinor: optionalAmount,
});

export type PrintedPayment = z.infer<typeof printedPayment>;
