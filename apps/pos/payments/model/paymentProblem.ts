import { errorMessage } from '@/lib/errors';
import { customerErrorMessage } from '@/lib/posErrorMessages';

/** A sentence was written for staff and stands. Anything else, such as "Failed to fetch", is put into one. */
export function paymentProblem(error: unknown, fallback: string): string {
  const message = errorMessage(error, fallback);
  return message.endsWith('.') ? message : customerErrorMessage(message);
}
