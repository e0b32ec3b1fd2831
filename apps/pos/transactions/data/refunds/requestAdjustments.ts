import { accessToken, requireWebApi, sendWebApi } from '@/backend/webApi';
import { object, text } from '@/lib/looseValues';
import type { PaymentAdjustments, RefundRequest } from '../../model/refunds/adjustments';

const SIGNED_OUT = 'Please sign in again to manage refunds.';
const FAILED = 'Refund request failed. Retry the same request.';

/** The web API itself has answered, and not with success. */
export class RefundResponseError extends Error {
  readonly status: number;

  constructor(message: string, status: number) {
    super(message);
    this.status = status;
  }
}

/** Reads an order's card payments with their refunds, or asks for one more refund. */
export function requestAdjustments(orderId: string): Promise<PaymentAdjustments>;
export function requestAdjustments(orderId: string, body: RefundRequest): Promise<unknown>;
export async function requestAdjustments(orderId: string, body?: RefundRequest): Promise<unknown> {
  const token = await accessToken(SIGNED_OUT);
  requireWebApi('The POS API address is not configured.');
  const response = await sendWebApi('/api/payments/adjustments', { query: { orderId }, body, token });
  // An answer that is not JSON may be a proxy's, and says nothing of what became of the request.
  const answer: unknown = await response.json().catch(() => Promise.reject(new Error(FAILED)));
  if (response.ok) return answer;
  throw new RefundResponseError(text(object(answer).error) || FAILED, response.status);
}
