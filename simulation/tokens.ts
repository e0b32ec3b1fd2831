import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import type { Fetch } from '@/platform/network';
import { unreachable } from '@/platform/testing/testNetwork';

type Session = TestRestaurant['session'];

/** The client renews a token a minute and a half before its end, so a till does that about once a minute. */
export const TOKEN_LIFE_MS = 150_000;

/**
 * Signs a till in, and gives it its way to the backend. The backend times tokens by the real clock, so here they are
 * timed by the devices': one that has run out is swapped, on its way, for one that the backend finds expired too.
 */
export async function shortLivedTokens({ control, ownerId }: TestRestaurant) {
  const expired = await control<Session>('new-session', { accountId: ownerId, lifeSeconds: -1 });
  const endOf = new Map<string, number>();

  function shorten(session: Session): Session {
    const end = Date.now() + TOKEN_LIFE_MS;
    endOf.set(`Bearer ${session.access_token}`, end);
    return { ...session, expires_in: TOKEN_LIFE_MS / 1_000, expires_at: Math.floor(end / 1_000) };
  }

  const send: Fetch = async (url, init) => {
    const headers = new Headers(init?.headers);
    const end = endOf.get(headers.get('authorization') ?? '');
    if (end && end < Date.now()) headers.set('authorization', `Bearer ${expired.access_token}`);
    // Node words a failed request differently from a tablet.
    const response = await fetch(url, { ...init, headers }).catch(() => Promise.reject(unreachable()));
    const isRenewal = response.ok && url.includes('/auth/v1/token');
    return isRenewal ? Response.json(shorten(await response.json())) : response;
  };

  return { session: shorten(await control<Session>('new-session', { accountId: ownerId })), send };
}
