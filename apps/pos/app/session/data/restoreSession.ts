import { getSupabaseClient } from '@/app/backend/client';
import { errorMessage } from '@/lib/errors';
import { isRecord } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { createTimer } from '@/lib/timer';
import type { AdminContext } from '../model/account';
import { loadAdminContext } from './adminAuthApi';
import { patchSession } from './sessionStore';
import { applyAdminContext } from './signIn';

const RETRY_MS = 5_000;

/** The account of the session stored on the device, or null when there is none. */
async function restorePosSession(onSessionFound: () => void): Promise<AdminContext | null> {
  const { auth } = getSupabaseClient();
  const stored = await auth.getSession();
  if (stored.error) throw stored.error;
  if (!stored.data.session) return null;
  onSessionFound();

  try {
    return await loadAdminContext(stored.data.session.access_token);
  } catch (error) {
    if (!isRecord(error) || error.status !== 401) throw error;
  }
  const renewed = await auth.refreshSession();
  if (renewed.error) throw renewed.error;
  if (!renewed.data.session) throw new Error('Reconnecting to Korvel. Session renewal has not completed.');
  return loadAdminContext(renewed.data.session.access_token);
}

/** Tries until the device is known to be signed in or signed out. An outage never signs a register out. */
export function restoreSession(): Unsubscribe {
  const retry = createTimer();
  let stopped = false;
  let hadSession = false;

  async function attempt() {
    try {
      const context = await restorePosSession(() => {
        hadSession = true;
      });
      if (stopped) return;
      if (!context && hadSession)
        throw new Error('Session renewal has not completed. Reconnecting to Korvel.');
      patchSession({ sessionRestoreError: null });
      if (context) await applyAdminContext(context);
      else patchSession({ status: 'signedOut' });
    } catch (error) {
      if (stopped) return;
      patchSession({ sessionRestoreError: errorMessage(error, 'Could not reconnect to Korvel.') });
      retry.start(RETRY_MS, attempt);
    }
  }

  void attempt();
  return () => {
    stopped = true;
    retry.cancel();
  };
}
