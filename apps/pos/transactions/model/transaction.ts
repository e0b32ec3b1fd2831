// Amounts are in minor units, and instants are ISO texts.

export interface PosTransactionPayment {
  id: string;
  /** Only a "payment" can be reprinted. */
  type: string;
  amount: number;
  refundedAmount: number;
  reference: string;
  providerChargeId?: string;
  provider: string;
  /** When empty, the provider stands for it. */
  paymentMethod: string;
  card?: { brand: string; last4: string };
  status: string;
  disputeStatus: string | null;
  isTest: boolean;
  createdAt: string;
}

export type PaidBy = Pick<PosTransactionPayment, 'provider' | 'paymentMethod' | 'card'>;

export interface PosTransactionItem {
  id: string;
  title: string;
  quantity: number;
  options: string[];
  unitPriceAmount: number;
  lineTotalAmount: number;
}

export interface PosTransactionOrder {
  id: string;
  orderNumber: string;
  dailyOrderNumber: number | null;
  status: string;
  paymentStatus: string;
  /** An `OrderType`, or one that this app does not know. */
  orderType: string;
  placedAt: string;
  locale: string;
  currency: string;
  customerId: string | null;
  customerName: string | null;
  customerPhone: string | null;
  deliveryZoneName: string | null;
  deliveryAddress: string | null;
  deliveryInstructions: string | null;
  requestUtensils: boolean;
  items: PosTransactionItem[];
  subtotalAmount: number;
  deliveryFeeAmount: number;
  serviceFeeAmount: number;
  tipAmount: number;
  discountAmount: number;
  taxLabel: string;
  taxInclusive: boolean;
  taxAmount: number;
  totalAmount: number;
  payments: PosTransactionPayment[];
}

export interface PosTransaction extends PosTransactionPayment {
  currency: string;
  locale: string;
  orderNumber: string;
  order: PosTransactionOrder;
}

/** Any other field may be missing: what it says is then missing too. */
export const isDrawable = ({ order }: PosTransaction): boolean =>
  Array.isArray(order?.items) && Array.isArray(order.payments);

/** What the details drawer shows: a payment, or with `order` the order behind it. */
export interface TransactionDetail {
  row: PosTransaction;
  order: boolean;
}

/** Only what our own card processing took can be given back from the app. */
export const isProviderPayment = ({ provider }: PosTransactionPayment): boolean => provider === 'stripe';

/** A payment of an order as a row of its own: the listed one if there is one. */
export function rowOfPayment(
  payment: PosTransactionPayment,
  order: PosTransactionOrder,
  rows: readonly PosTransaction[],
): PosTransaction {
  const { orderNumber, currency, locale } = order;
  return rows.find(({ id }) => id === payment.id) ?? { ...payment, orderNumber, currency, locale, order };
}
