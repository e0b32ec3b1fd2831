import { requestTimedOut } from '@/backend/requestTimeout';
import { errorMessage } from '@/lib/errors';
import { problemSentence } from '@/lib/posErrorMessages';

/** A failure as staff read it. A time-out keeps its own words, since the payment may have been made all the same. */
export function paymentProblem(error: unknown, fallback: string): string {
  const timedOut = requestTimedOut().message;
  return errorMessage(error) === timedOut ? timedOut : problemSentence(error, fallback);
}
