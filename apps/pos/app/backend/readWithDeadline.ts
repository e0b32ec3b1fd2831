import { withDeadline } from '@/lib/withDeadline';
import { checkPosConnection } from './posConnection';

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
