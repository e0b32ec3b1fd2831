import { currentSession } from '@/backend/client';
import { backendErrorCode } from '@/backend/rpc';
import { object, text } from '@/lib/looseValues';

const isExpiredToken = (error: unknown) =>
  ['PGRST301', 'PGRST303'].includes(backendErrorCode(error) ?? '') &&
  /jwt expired/i.test(text(object(error).reason));

/** The client renews an expired token and repeats the request once. This tells staff when that has not helped. */
export async function withSessionRetry<Result>(request: () => Promise<Result>): Promise<Result> {
  const before = await currentSession();
  try {
    return await request();
  } catch (error) {
    if (!isExpiredToken(error)) throw error;
  }
  const after = await currentSession();
  if (!before || !after) throw new Error('POS session expired. Sign in again to resume ticket firing.');
  throw new Error(
    after.user.id === before.user.id
      ? 'POS session is still expired. Check the device date and time, then sign in again.'
      : 'POS session changed. Sign in again before firing this ticket.',
  );
}
