import { currentSession, renewedToken } from '@/backend/client';
import { keepTrying } from '@/backend/keepTrying';
import { onRenewalRefused } from '@/backend/tokenRenewal';
import { errorMessage } from '@/lib/errors';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { object } from '@/lib/looseValues';
import { leaveNoticesAt, showNotices } from '@/ui/notices/showNotices';
import type { AdminContext } from '../model/account';
import { NO_ACCOUNT } from '../model/authState';
import { loadAdminContext } from './adminAuthApi';
import { patchSession, session } from './sessionStore';
import { applyAdminContext } from './signIn';

const REFUSALS: unknown[] = [401, 403];

/** The account of the session stored on the device, or null when there is none or the backend has ended it. */
async function restorePosSession(): Promise<AdminContext | null> {
  const token = (await currentSession())?.access_token;
  if (!token) return null;
  try {
    return await loadAdminContext(token);
  } catch (error) {
    if (object(error).status !== 401) throw error;
  }
  const renewed = await renewedToken(token);
  return renewed ? loadAdminContext(renewed) : null;
}

/** The device's queues and its set-up stay as they are, for whoever signs in next. */
function leaveEndedSession() {
  leaveNoticesAt(session.get().selectedRestaurant?.id, undefined);
  patchSession({ ...NO_ACCOUNT, status: 'signedOut', sessionRestoreError: null });
  const message = 'This device’s session has ended. Sign in again: nothing saved on it is lost.';
  showNotices([{ kind: 'info', size: 'large', title: 'Signed out', message }]);
}

/** Tries until the device is known to be signed in or signed out. An outage never signs a register out; a refusal does. */
export function restoreSession(): Unsubscribe {
  const life = new AbortController();

  async function attempt() {
    const context = await restorePosSession();
    // Staff may have left a refused account meanwhile, and signed in with another.
    if (life.signal.aborted || session.get().status !== 'loading') return;
    patchSession({ sessionRestoreError: null });
    if (context) await applyAdminContext(context);
    else patchSession({ status: 'signedOut' });
  }

  keepTrying(attempt, life.signal, (error) => {
    patchSession({
      sessionRestoreError: errorMessage(error, 'Could not reconnect to Korvel.'),
      isStartRefused: REFUSALS.includes(object(error).status),
    });
  });
  return joined([() => life.abort(), onRenewalRefused(leaveEndedSession)]);
}
