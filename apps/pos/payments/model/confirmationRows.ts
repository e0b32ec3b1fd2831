/*
 * Turns a finished payment into the label and value pairs of its confirmation, in a fixed order.
 * Nothing is added up here: each amount, the total included, is the one the payment carries.
 */
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { formatInstant } from '@/lib/zonedTime';
import type { CheckoutPayment } from './checkoutPayment';

/** The details on a payment's confirmation. The last is the total. */
export function confirmationRows(
  payment: CheckoutPayment,
  taxLabel: string,
): { label: string; value: string }[] {
  // Amounts are in minor units and are formatted in the payment's own currency.
  const money = (amountMinor: number) => formatMinorCurrency(amountMinor, payment.currency);
  const completed = formatInstant(payment.completedAt, { dateStyle: 'medium', timeStyle: 'short' }, 'en-GB');
  // A zero amount keeps its row, so there are eleven rows whatever was charged.
  return [
    { label: 'Staff', value: payment.staffName },
    { label: 'Charge amount', value: money(payment.chargeAmountMinor) },
    { label: 'Reference', value: payment.transactionId },
    { label: 'Payment method', value: payment.paymentMethod },
    { label: 'Date & Time', value: completed },
    { label: 'Fees', value: money(payment.feeAmountMinor) },
    { label: 'Tip', value: money(payment.tipAmountMinor) },
    { label: taxLabel, value: money(payment.taxAmountMinor) },
    { label: 'Discount', value: money(payment.discountAmountMinor) },
    { label: 'Service charge', value: money(payment.serviceChargeAmountMinor) },
    { label: 'Total', value: money(payment.totalAmountMinor) },
  ];
}
