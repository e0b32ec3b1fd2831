import { z } from 'zod';
import { amount, optionalAmount, optionalText } from '@/lib/answers';
import type { PrintedPayment } from './printedPayment';

/**
 * What the backend answers when a tab becomes an order. Amounts are in minor units. Money has been taken by then, so only
 * what says which order was charged, and how much, must be there.
 */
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
});

export type CheckoutRow = z.infer<typeof checkoutRow>;

/** An order that went to the kitchen with its payment still to come has none of these. */
export type UnpaidRow = Omit<CheckoutRow, 'transaction_id' | 'cash_received_amount' | 'change_given_amount'>;

export function paymentOf(row: CheckoutRow, paymentMethod: string): PrintedPayment {
  return {
    orderId: row.order_id,
    orderNumber: row.order_number,
    transactionId: row.transaction_id,
    currency: row.currency,
    chargeAmountMinor: row.charge_amount,
    cashReceivedAmountMinor: row.cash_received_amount,
    changeGivenAmountMinor: row.change_given_amount,
    tipAmountMinor: row.tip_amount,
    taxAmountMinor: row.tax_amount,
    discountAmountMinor: row.discount_amount,
    serviceChargeAmountMinor: row.service_charge_amount,
    totalAmountMinor: row.total_amount,
    completedAt: row.completed_at,
    staffName: row.staff_name,
    paymentMethod,
    feeAmountMinor: 0,
  };
}

export function unpaidOrderOf(row: UnpaidRow): PrintedPayment {
  const unpaid = { ...row, transaction_id: '', cash_received_amount: 0, change_given_amount: 0 };
  return { ...paymentOf(unpaid, 'Pay later'), paymentStatus: 'unpaid' };
}
