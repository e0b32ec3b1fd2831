/*
 * Checks the shape of payment answers at run time and turns them into the types that the rest of
 * checkout uses. Each schema is also held to its model type by `satisfies`, so a field that drifts
 * from the model fails to compile, while the schema keeps its own precise type.
 */
import { z } from 'zod';
import { amount, flag, optionalAmount, optionalText } from '@/lib/answers';
import type { CheckoutRow } from '@/printing/model/documents/checkoutRow';
import type { CheckoutPayment } from '../model/checkoutPayment';
import type { QrPaymentLink } from '../model/qrPaymentLink';

// By the time one of these is read, money has been taken. So only what says which order was charged, and how much,
// must be there.

export const checkoutRow = z.object({
  order_id: z.string(),
  order_number: z.coerce.string(),
  transaction_id: optionalText,
  currency: z.string(),
  charge_amount: optionalAmount,
  cash_received_amount: optionalAmount,
  change_given_amount: optionalAmount,
  tip_amount: optionalAmount,
  tax_amount: optionalAmount,
  discount_amount: optionalAmount,
  service_charge_amount: optionalAmount,
  total_amount: amount,
  completed_at: z.string(),
  staff_name: optionalText,
}) satisfies z.ZodType<CheckoutRow>;

/**
 * Unlike the row above, this needs a transaction id. An order number sent as 42 becomes "42". A
 * payment status outside the three listed, such as "pending", reads as undefined, so it can't make
 * the whole confirmation fail.
 */
export const confirmedPayment = z.object({
  orderId: z.string(),
  orderNumber: z.coerce.string(),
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
  paymentMethod: optionalText,
  paymentStatus: z.enum(['paid', 'unpaid', 'refunded']).optional().catch(undefined),
  feeAmountMinor: optionalAmount,
}) satisfies z.ZodType<CheckoutPayment>;

/**
 * The module count must be a whole number, so 29.5 is refused.
 */
export const qrPaymentLink = z.object({
  qrImage: z.string(),
  qrModules: z.int(),
  url: z.string(),
  currency: z.string(),
  totalAmountMinor: amount,
  placedAt: z.string(),
  restaurantName: optionalText,
  isTest: flag,
}) satisfies z.ZodType<QrPaymentLink>;
