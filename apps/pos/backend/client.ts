import { createClient, type Session, type SupabaseClient } from '@supabase/supabase-js';
import { parseJson } from '@/lib/json';
import { object } from '@/lib/looseValues';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { DeviceSocket, deviceFetch, type Fetch } from '@/platform/network';
import { processWide } from '@/platform/processWide';
import { authStorage } from './authStorage';
import { getPosDeviceId } from './deviceId';
import { requestCancelled, withRequestTimeout } from './requestTimeout';
import { backendKey, backendUrl, requireSetting } from './settings';
import { unlessRenewalFails, withPatientRenewal } from './tokenRenewal';
import { isBackendAnswer, notAnswered, withWholeAnswer } from './wholeAnswer';

const REQUEST_LIMIT_MS = 10_000;
/** A socket can die without a word. It counts as dead when a heartbeat goes unanswered for as long again. */
const HEARTBEAT_MS = 10_000;
export const CALL_LIMIT_MS = 20_000;

const fetchAsDevice: Fetch = async (url, init) => {
  const headers = new Headers(init?.headers);
  headers.set('x-pos-device-id', await getPosDeviceId());
  if (init?.signal?.aborted) throw requestCancelled();
  const response = await withWholeAnswer(deviceFetch)(url, { ...init, headers });
  if (!(await isBackendAnswer(response))) throw notAnswered();
  return response;
};

const sendRequest = withRequestTimeout(fetchAsDevice, REQUEST_LIMIT_MS);

/** The session, renewed if it was due; null when nobody is signed in. A renewal out of reach is a connection failure. */
export async function currentSession(): Promise<Session | null> {
  return (await unlessRenewalFails(getSupabaseClient().auth.getSession())).data.session;
}

function accountOf(token: string): unknown {
  const claims = (token.split('.')[1] ?? '').replace(/-/g, '+').replace(/_/g, '/');
  return object(parseJson(atob(claims.padEnd(Math.ceil(claims.length / 4) * 4, '=')))).sub;
}

/** The same account's token that follows a rejected one. Null when its session has ended, whoever signed in since. */
export async function renewedToken(rejected: string): Promise<string | null> {
  const held = await currentSession();
  if (!held) return null;
  if (held.access_token !== rejected) return held.user.id === accountOf(rejected) ? held.access_token : null;
  const { session } = (await unlessRenewalFails(getSupabaseClient().auth.refreshSession())).data;
  return session?.user.id === held.user.id ? session.access_token : null;
}

/** A token can be past its time while the device's clock says otherwise. A 401 did nothing, so it is safe to repeat. */
export async function sendWithToken(token: string, send: (token: string) => Promise<Response>) {
  const response = await send(token);
  const renewed = response.status === 401 && (await renewedToken(token));
  return renewed ? send(renewed) : response;
}

const sendCall: Fetch = async (url, init) => {
  function send(token: string) {
    const headers = new Headers(init?.headers);
    headers.set('apikey', backendKey());
    headers.set('Authorization', `Bearer ${token}`);
    return sendRequest(url, { ...init, headers });
  }
  const session = await currentSession();
  return session ? sendWithToken(session.access_token, send) : send(backendKey());
};

function createPosClient(): SupabaseClient {
  const url = requireSetting(backendUrl(), 'EXPO_PUBLIC_SUPABASE_URL');
  const storageKey = `sb-${new URL(url).hostname.split('.')[0]}-auth-token`;
  // The client would keep a refused session until its token runs out, which can take an hour.
  const forgetSession = () => authStorage.removeItem(storageKey);
  const client = createClient(url, requireSetting(backendKey(), 'EXPO_PUBLIC_SUPABASE_ANON_KEY'), {
    // The client only ever passes addresses as text.
    global: { fetch: withPatientRenewal(sendRequest, forgetSession) as typeof fetch },
    auth: {
      storage: authStorage,
      storageKey,
      persistSession: true,
      autoRefreshToken: true,
      detectSessionInUrl: false,
    },
    realtime: { transport: DeviceSocket, heartbeatIntervalMs: HEARTBEAT_MS },
  });

  // A table or function call first waits for the session, which may be renewing: the outer limit covers both.
  const { rest } = client as unknown as { rest: { fetch: Fetch; retry: boolean } };
  rest.fetch = withRequestTimeout(sendCall, CALL_LIMIT_MS);
  // Every caller has its own way to retry; the client's would only hide an outage for seven seconds.
  rest.retry = false;

  if (isAppActive()) void client.auth.startAutoRefresh();
  onAppStateChange(
    (active) => void (active ? client.auth.startAutoRefresh() : client.auth.stopAutoRefresh()),
  );
  return client;
}

/** The one backend client of the process. Throws when a build setting is missing. */
export function getSupabaseClient(): SupabaseClient {
  return processWide('korvel.backend-client', createPosClient);
}
