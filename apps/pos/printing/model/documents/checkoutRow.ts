import type { PrintedPayment } from './printedPayment';

/** What the backend answers when a tab becomes an order. Amounts are in minor units. */
export type CheckoutRow = {
  order_id: string;
  order_number: string;
  transaction_id?: string | null;
  currency: string;
  charge_amount: number;
  cash_received_amount?: number | null;
  change_given_amount?: number | null;
  tip_amount: number;
  tax_amount: number;
  discount_amount: number;
  service_charge_amount: number;
  total_amount: number;
  completed_at: string;
  staff_name: string;
};

export function paymentOf(row: CheckoutRow, paymentMethod: string): PrintedPayment {
  return {
    orderId: row.order_id,
    orderNumber: row.order_number,
    transactionId: row.transaction_id ?? '',
    currency: row.currency,
    chargeAmountMinor: row.charge_amount,
    cashReceivedAmountMinor: row.cash_received_amount ?? 0,
    changeGivenAmountMinor: row.change_given_amount ?? 0,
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

/** An order that went to the kitchen with its payment still to come. */
export function unpaidOrderOf(row: CheckoutRow): PrintedPayment {
  const unpaid = { ...row, transaction_id: null, cash_received_amount: null, change_given_amount: null };
  return { ...paymentOf(unpaid, 'Pay later'), paymentStatus: 'unpaid' };
}
