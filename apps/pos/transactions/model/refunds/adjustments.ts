import { reuseJsonSnapshot } from '@/lib/json';
import type { PosTransaction, PosTransactionPayment } from '../transaction';
import { inHundredths } from './refundAmounts';

/** One card payment of an order, as its provider sees it. */
export interface AdjustmentPayment {
  /** The ledger's id for it. */
  id: string;
  payment_transaction_id: string;
  currency: string;
  gross_amount: number;
  refunded_amount: number;
  /** Less the refunds in flight. */
  remaining: number;
  status: string;
  dispute_status: string | null;
  /** What the payment's next refund must carry. */
  refundRequestId: string;
  refunds: { id: string; amount: number; status: string; failure_message?: string | null }[];
}

export interface PaymentAdjustments {
  canRefund: boolean;
  payments: AdjustmentPayment[];
}

export const REFUND_REASONS = [
  { value: 'requested_by_customer', label: 'Requested by customer' },
  { value: 'duplicate', label: 'Duplicate payment' },
  { value: 'fraudulent', label: 'Fraudulent payment' },
] as const;

export type RefundReason = (typeof REFUND_REASONS)[number]['value'];

export interface RefundRequest {
  requestId: string;
  ledgerId: string;
  orderId: string;
  amount: number;
  reason: RefundReason;
}

/** The latest known state of payments, by transaction id. */
export type RefundStateUpdates = Record<string, AdjustmentPayment>;

export function isRefundable({ remaining, status, dispute_status }: AdjustmentPayment): boolean {
  const isDisputed = dispute_status === 'under_review' || dispute_status === 'lost';
  return remaining > 0 && (status === 'succeeded' || status === 'partially_refunded') && !isDisputed;
}

export const hasRefundInFlight = ({ refunds }: AdjustmentPayment): boolean =>
  refunds.some(({ status }) => status === 'queued' || status === 'submitted');

function refundStateOf({ id }: PosTransactionPayment, updates: RefundStateUpdates) {
  const update = updates[id];
  if (!update) return undefined;
  const refundedAmount = inHundredths(update.refunded_amount, update.currency);
  return { refundedAmount, disputeStatus: update.dispute_status };
}

/** The row as it now stands. What did not change keeps its object. */
export function withRefundState(row: PosTransaction, updates: RefundStateUpdates): PosTransaction {
  const payments = row.order.payments.map((payment) => ({ ...payment, ...refundStateOf(payment, updates) }));
  const order = reuseJsonSnapshot(row.order, { ...row.order, payments });
  return reuseJsonSnapshot(row, { ...row, ...refundStateOf(row, updates), order });
}
