import { isRecord } from '@/lib/json';
import { deviceFetch } from '@/platform/network';
import { getSupabaseClient } from './client';
import { requireSetting, webApiOrigin } from './settings';

type Query = Record<string, string | number | boolean | null | undefined>;

export interface WebApiRequest {
  /** GET, or POST when there is a body. */
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** Null and undefined values are left out. */
  query?: Query;
  body?: unknown;
  signal?: AbortSignal;
  token?: string;
}

export function webApiUrl(path: string, query: Query = {}): string {
  const pairs = Object.entries(query).flatMap(([name, value]) =>
    value === null || value === undefined ? [] : `${name}=${encodeURIComponent(value)}`,
  );
  const origin = requireSetting(webApiOrigin(), 'EXPO_PUBLIC_WEB_API_ORIGIN');
  return `${origin}${path}${pairs.length > 0 ? `?${pairs.join('&')}` : ''}`;
}

/** For work whose failures reach staff, who have no use for the name of a build setting. */
export function requireWebApi(missingMessage = 'The POS API URL is not configured.'): void {
  if (!webApiOrigin()) throw new Error(missingMessage);
}

/** The session's access token; fails with the given sentence when nobody is signed in. */
export async function accessToken(signedOutMessage: string): Promise<string> {
  const { data, error } = await getSupabaseClient().auth.getSession();
  if (error) throw new Error(error.message);
  if (!data.session) throw new Error(signedOutMessage);
  return data.session.access_token;
}

/** The bare request, for callers that judge the response themselves. It has no time limit of its own. */
export function sendWebApi(path: string, { method, query, body, signal, token }: WebApiRequest = {}) {
  const hasBody = body !== undefined;
  return deviceFetch(webApiUrl(path, query), {
    method: method ?? (hasBody ? 'POST' : 'GET'),
    headers: {
      ...(token && { Authorization: `Bearer ${token}` }),
      ...(hasBody && { 'Content-Type': 'application/json' }),
    },
    body: hasBody ? JSON.stringify(body) : undefined,
    signal,
  });
}

/** The JSON of a good answer. Any other fails with its `{error}` text or the fallback, and its `status`. */
export async function readWebApi(response: Response, failedMessage: string): Promise<unknown> {
  const body: unknown = await response.json().catch(() => undefined);
  if (response.ok && body !== undefined) return body;
  const message = isRecord(body) && typeof body.error === 'string' && body.error ? body.error : failedMessage;
  throw Object.assign(new Error(message), { status: response.status });
}

/** The usual call: signed with the session's token and answered with JSON. */
export async function callWebApi(
  path: string,
  { signedOut, failed, ...request }: Omit<WebApiRequest, 'token'> & { signedOut: string; failed: string },
): Promise<unknown> {
  const token = await accessToken(signedOut);
  return readWebApi(await sendWebApi(path, { ...request, token }), failed);
}
