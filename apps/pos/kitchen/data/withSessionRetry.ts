import { getSupabaseClient } from '@/app/backend/client';
import { backendErrorCode } from '@/app/backend/rpc';
import { errorMessage } from '@/lib/errors';
import { singleFlight } from '@/lib/singleFlight';

const SESSION_EXPIRED = 'POS session expired. Sign in again to resume ticket firing.';

const renewSession = singleFlight(() => getSupabaseClient().auth.refreshSession());

function isExpiredToken(error: unknown): boolean {
  return (
    ['PGRST301', 'PGRST303'].includes(backendErrorCode(error) ?? '') &&
    /jwt expired/i.test(errorMessage(error))
  );
}

async function renewUnlessRenewed(userId: string, expiredToken: string) {
  const current = await getSupabaseClient().auth.getSession();
  if (current.error) throw new Error('Could not renew the POS session. Check the connection and try again.');
  if (current.data.session?.user.id !== userId) {
    throw new Error('POS session changed. Sign in again before firing this ticket.');
  }
  if (current.data.session.access_token !== expiredToken) return;

  const renewed = await renewSession();
  if (renewed.error) {
    throw new Error('Could not renew the POS session. Check the connection; sign in again if it persists.');
  }
  if (renewed.data.session?.user.id !== userId) throw new Error(SESSION_EXPIRED);
}

/** Repeats a backend request once, after renewing the session, when it was refused for an expired token alone. */
export async function withSessionRetry<Result>(request: () => Promise<Result>): Promise<Result> {
  const { session } = (await getSupabaseClient().auth.getSession()).data;
  try {
    return await request();
  } catch (error) {
    if (!isExpiredToken(error)) throw error;
  }
  if (!session) throw new Error(SESSION_EXPIRED);
  await renewUnlessRenewed(session.user.id, session.access_token);
  return request().catch((error: unknown) => {
    if (!isExpiredToken(error)) throw error;
    throw new Error('POS session is still expired. Check the device date and time, then sign in again.');
  });
}
