import { createListeners } from '@/lib/listeners';
import { object } from '@/lib/looseValues';
import type { Fetch } from '@/platform/network';
import { onPosReconnect } from './posConnection';
import { claimsJson } from './wholeAnswer';

const RETRY_MS = 5_000;
const REFUSALS = [400, 401, 403];

const failures = createListeners<[error: unknown]>();
const demands = createListeners();
const refusals = createListeners();

/** The backend has ended the session, which is no longer stored. */
export const onRenewalRefused = refusals.add;

function nextChance(): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(go, RETRY_MS);
    const subscriptions = [onPosReconnect(go), demands.add(go)];
    function go() {
      clearTimeout(timer);
      for (const unsubscribe of subscriptions) unsubscribe();
      resolve();
    }
  });
}

/** Without the backend's date the client counts the token's life from now, so a wrong clock cannot cut it short. */
async function timedByDevice(granted: Response): Promise<Response> {
  const session = { ...object(await granted.json()), expires_at: undefined };
  return Object.assign(granted, { json: async () => session });
}

/**
 * Holds a renewal of the token open until the backend grants or refuses it. Told of a failure, the client would not
 * ask again for a minute, and would take a proxy's error for the end of the session.
 */
export function withPatientRenewal(request: Fetch, forgetSession: () => Promise<void>): Fetch {
  return async (url, init) => {
    if (!url.includes('grant_type=refresh_token')) return request(url, init);
    for (;;) {
      try {
        const response = await request(url, init);
        if (response.ok) return await timedByDevice(response);
        if (!REFUSALS.includes(response.status) || !claimsJson(response)) {
          throw new Error('Connection unavailable.');
        }
        await forgetSession();
        refusals.emit();
        return response;
      } catch (error) {
        failures.emit(error);
      }
      await nextChance();
    }
  };
}

/** Goes around every call of the client's auth: a held renewal is tried at once, and its failure is the call's. */
export function unlessRenewalFails<Result>(call: Promise<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    const stopListening = failures.add((error) => {
      stopListening();
      reject(error);
    });
    call.then(resolve, reject).finally(stopListening);
    demands.emit();
  });
}
