import { isRecord } from '@/lib/json';
import { withDeadline } from '@/lib/withDeadline';
import { deviceFetch } from '@/platform/network';
import { currentSession, sendWithToken } from './client';
import { requestCancelled, requestTimedOut } from './requestTimeout';
import { requireSetting, webApiOrigin } from './settings';
import { withWholeAnswer } from './wholeAnswer';

export const WEB_API_LIMIT_MS = 30_000;

type Query = Record<string, string | number | boolean | null | undefined>;

export interface WebApiRequest {
  /** GET, or POST when there is a body. */
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** Null and undefined values are left out. */
  query?: Query;
  body?: unknown;
  headers?: Record<string, string>;
  signal?: AbortSignal;
  token?: string;
  /** 30 s unless set. */
  limitMs?: number;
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
  const session = await currentSession();
  if (!session) throw new Error(signedOutMessage);
  return session.access_token;
}

/** The whole answer within the limit, for callers that judge the response themselves. */
export function sendWebApi(path: string, request: WebApiRequest = {}): Promise<Response> {
  const { method, query, body, headers, signal, token, limitMs = WEB_API_LIMIT_MS } = request;
  const url = webApiUrl(path, query);
  const hasBody = body !== undefined;

  function sendWithin(limited: AbortSignal) {
    const send = (bearer?: string) =>
      withWholeAnswer(deviceFetch)(url, {
        method: method ?? (hasBody ? 'POST' : 'GET'),
        headers: {
          ...headers,
          ...(bearer && { Authorization: `Bearer ${bearer}` }),
          ...(hasBody && { 'Content-Type': 'application/json' }),
        },
        body: hasBody ? JSON.stringify(body) : undefined,
        signal: limited,
      });
    return token ? sendWithToken(token, send) : send();
  }

  return withDeadline(sendWithin, {
    limitMs,
    signal,
    timedOut: requestTimedOut,
    cancelled: requestCancelled,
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
