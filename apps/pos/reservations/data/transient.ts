import { errorMessage } from '@/lib/errors';
import { object } from '@/lib/looseValues';

const OUTAGE_WORDS = /network|fetch failed|failed to fetch|load failed|timeout|timed out|connection|offline/i;

/** A statement that the database cancelled, and a gateway that could not reach the database. */
const OUTAGE_CODES: unknown[] = ['57014', 'PGRST000', 'PGRST001', 'PGRST002'];

/** Whether waiting may cure a failure. Anything else is the backend's refusal. */
export function transient(error: unknown): boolean {
  const { status, code } = object(error);
  const isServerFault = typeof status === 'number' && status >= 500;
  // A 401 judges the token, not the change.
  return (
    isServerFault || status === 401 || OUTAGE_CODES.includes(code) || OUTAGE_WORDS.test(errorMessage(error))
  );
}
