import { withDeadline } from '@/lib/withDeadline';
import { checkPosConnection } from './posConnection';

/**
 * For several reads in a row, each of which has a limit of its own. On a slow connection they can take longer than one
 * may, and what was started anew each time would never be done.
 */
export const READS_IN_A_ROW_MS = 60_000;

/** A read that cannot keep its caller waiting. It should pass the signal on to its query. */
export function readWithDeadline<Result>(
  read: (signal: AbortSignal) => PromiseLike<Result>,
  parent?: AbortSignal,
  deadlineMs = 15_000,
): Promise<Result> {
  return withDeadline(read, {
    limitMs: deadlineMs,
    signal: parent,
    cancelled: () => new Error('Refresh cancelled.'),
    timedOut() {
      checkPosConnection();
      return new Error('Refresh timed out. Retrying automatically.');
    },
  });
}
