import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { DeviceSocket, deviceFetch, type Fetch } from '@/platform/network';
import { processWide } from '@/platform/processWide';
import { secureStore } from '@/platform/secureStore';
import { getPosDeviceId } from './deviceId';
import { requestCancelled, withRequestTimeout } from './requestTimeout';
import { backendKey, backendUrl, requireSetting } from './settings';

const REQUEST_LIMIT_MS = 10_000;
const CALL_LIMIT_MS = 20_000;

const fetchAsDevice: Fetch = async (url, init) => {
  const headers = new Headers(init?.headers);
  headers.set('x-pos-device-id', await getPosDeviceId());
  if (init?.signal?.aborted) throw requestCancelled();
  return deviceFetch(url, { ...init, headers });
};

function createPosClient(): SupabaseClient {
  const client = createClient(
    requireSetting(backendUrl(), 'EXPO_PUBLIC_SUPABASE_URL'),
    requireSetting(backendKey(), 'EXPO_PUBLIC_SUPABASE_ANON_KEY'),
    {
      // The client only ever passes addresses as text.
      global: { fetch: withRequestTimeout(fetchAsDevice, REQUEST_LIMIT_MS) as typeof fetch },
      auth: { storage: secureStore, persistSession: true, autoRefreshToken: true, detectSessionInUrl: false },
      realtime: { transport: DeviceSocket },
    },
  );

  // A table or function call first waits for the session, which may be refreshing: the outer limit covers both.
  const { rest } = client as unknown as { rest: { fetch: Fetch; retry: boolean } };
  rest.fetch = withRequestTimeout(rest.fetch, CALL_LIMIT_MS);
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
