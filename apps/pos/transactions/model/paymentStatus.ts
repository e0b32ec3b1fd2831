import { sumBy } from '@/lib/collections';

interface StatusFields {
  status: string;
  amount: number;
  refundedAmount: number;
  disputeStatus?: string | null;
  paymentMethod?: string | null;
  provider?: string | null;
}

/** Any other status of a payment is shown as it is. */
export type PaymentDisplayStatus =
  | 'disputed'
  | 'dispute_lost'
  | 'dispute_won'
  | 'refunded'
  | 'partially_refunded'
  | 'success_cash_due'
  | (string & {});

const OPEN_DISPUTES = ['under_review', 'needs_response', 'warning_needs_response', 'warning_under_review'];
const COLLECTED = ['succeeded', 'refunded', 'partially_refunded', 'dispute_won'];
/** The gravest first. */
const DISPUTE_OF_STATUS = [
  ['disputed', 'under_review'],
  ['dispute_lost', 'lost'],
  ['dispute_won', 'won'],
] as const;

const isCash = ({ paymentMethod, provider }: StatusFields) =>
  (paymentMethod?.trim() || provider?.trim())?.toLowerCase() === 'cash';

export function paymentDisplayStatus(payment: StatusFields): PaymentDisplayStatus {
  const { status, amount, refundedAmount, disputeStatus } = payment;
  if (OPEN_DISPUTES.includes(disputeStatus ?? '')) return 'disputed';
  if (disputeStatus === 'lost') return 'dispute_lost';
  if (refundedAmount > 0) return refundedAmount >= amount ? 'refunded' : 'partially_refunded';
  if (disputeStatus === 'won') return 'dispute_won';
  return status === 'pending' && isCash(payment) ? 'success_cash_due' : status;
}

function orderStatus(statuses: PaymentDisplayStatus[], ownStatus: string): string {
  if (statuses.some((status) => COLLECTED.includes(status))) return 'succeeded';
  const isAllDue = statuses.length > 0 && statuses.every((status) => status === 'success_cash_due');
  return isAllDue ? 'success_cash_due' : ownStatus;
}

/** An order's payments as if they were one, for `paymentDisplayStatus`. */
export function orderPaymentState(payments: readonly StatusFields[], paymentStatus: string): StatusFields {
  const statuses = payments.map(paymentDisplayStatus);
  return {
    status: orderStatus(statuses, paymentStatus),
    amount: sumBy(payments, ({ amount }) => amount),
    refundedAmount: sumBy(payments, ({ refundedAmount }) => refundedAmount),
    disputeStatus: DISPUTE_OF_STATUS.find(([status]) => statuses.includes(status))?.[1] ?? null,
  };
}
