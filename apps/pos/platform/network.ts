import type { RealtimeClientOptions } from '@supabase/supabase-js';

export type Fetch = (url: string, init?: RequestInit) => Promise<Response>;
export type SocketClass = RealtimeClientOptions['transport'];

/** Every request of the app leaves through here. */
export const deviceFetch: Fetch = (url, init) => fetch(url, init);

/** The backend client's own choice of socket is right on a tablet. */
export const DeviceSocket: SocketClass = undefined;
