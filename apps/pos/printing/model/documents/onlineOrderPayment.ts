import { compareText } from '@/lib/collections';
import { type LooseRecord, object, objects, text } from '@/lib/looseValues';
import { integer } from './onlineOrderItems';
import type { PrintedPayment } from './printedPayment';

const METHOD_LABELS = new Map([
  ['cash', 'Cash'],
  ['card', 'Card'],
  ['apple-pay', 'Apple Pay'],
  ['google-pay', 'Google Pay'],
]);

function methodLabel(payment: LooseRecord): string {
  if (payment.provider === 'external_card') return 'Card (external)';
  const method = text(payment.payment_method);
  return METHOD_LABELS.get(method) ?? method;
}

export function isFullyRefunded(payment: LooseRecord): boolean {
  const refunded = integer(payment.refunded_amount);
  return refunded > 0 && refunded >= integer(payment.captured_amount);
}

/** The payment to print: the one asked for, else the one that settled the order, else the newest. */
export function onlineOrderPayment(row: LooseRecord, staffName: string, transactionId = ''): PrintedPayment {
  const total = integer(row.customer_total_amount);
  const payments = objects(row.payment_transactions)
    .filter((payment) => payment.type === 'payment')
    .sort((a, b) => compareText(text(b.created_at), text(a.created_at)));
  const succeeded = payments.filter((payment) => payment.status === 'succeeded');
  const settled = succeeded.find((payment) => integer(payment.captured_amount) >= total);
  const isConfirmed = row.payment_status === 'payment_confirmed';
  if (isConfirmed && succeeded.length === 0) {
    throw new Error('Payment details are missing. Refresh the order and try printing again.');
  }

  const chosen = payments.find(({ id }) => id === transactionId) ?? settled ?? payments[0] ?? {};
  const paysLater =
    row.payment_status === 'not_paid' && object(row.fulfillment_snapshot).pay_later === true && !settled;
  const paidOrNot = settled || isConfirmed ? 'paid' : 'unpaid';
  return {
    orderId: text(row.id),
    orderNumber: text(row.order_number),
    transactionId: text(chosen.id),
    currency: text(row.currency),
    chargeAmountMinor: total,
    cashReceivedAmountMinor: integer(chosen.cash_received_amount),
    changeGivenAmountMinor: integer(chosen.change_given_amount),
    tipAmountMinor: integer(row.tip_amount),
    taxAmountMinor: integer(row.tax_amount),
    discountAmountMinor: integer(row.discount_amount),
    serviceChargeAmountMinor: integer(row.restaurant_service_fee_amount),
    totalAmountMinor: total,
    completedAt: text(row.placed_at),
    staffName,
    paymentMethod: paysLater ? 'Pay later' : methodLabel(chosen),
    paymentStatus: isFullyRefunded(chosen) ? 'refunded' : paidOrNot,
    feeAmountMinor: 0,
  };
}
