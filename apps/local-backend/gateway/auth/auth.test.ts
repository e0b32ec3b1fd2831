/*
 * Exercises the auth gateway through the real Supabase client, against one restaurant made at the
 * top. Tests that expire or end a session make their own with `newSession`, so the shared
 * `session` stays usable for the forgery test.
 */
import { createClient, type WebSocketLikeConstructor } from '@supabase/supabase-js';
import { expect, test } from 'vitest';
import WebSocket from 'ws';
import { DEFAULT_PUBLIC_KEY } from '../../backend';
import { connectDevice, createRestaurant } from '../../testing/createRestaurant';
import type { Session } from './auth';

const { url, control, ownerId, ownerEmail, session } = await createRestaurant({ only: [] });
/**
 * A negative life gives a token that has already expired, so no test has to wait for one.
 */
const newSession = (lifeSeconds?: number) =>
  control<Session>('new-session', { accountId: ownerId, lifeSeconds });

/**
 * Nothing is persisted or refreshed in the background, so clients share no sign-in and a refresh
 * happens only when a test causes it.
 */
const newClient = (key = DEFAULT_PUBLIC_KEY) =>
  createClient(url, key, {
    auth: { persistSession: false, autoRefreshToken: false },
    realtime: { transport: WebSocket as unknown as WebSocketLikeConstructor },
  });

test('an expired token is refused, and its refresh can be repeated after a lost answer', async () => {
  const expired = await newSession(-10);
  expect(await connectDevice(url, expired.access_token).client.from('staff').select()).toMatchObject({
    status: 401,
    error: { code: 'PGRST301', message: 'JWT expired' },
  });
  // The second client stands for the repeat after a lost answer; it would fail if the first
  // refresh replaced the token.
  for (const client of [newClient(), newClient()]) {
    // `setSession` sees that the access token has expired and refreshes before it asks for the
    // user.
    expect((await client.auth.setSession(expired)).data.user?.email).toBe(ownerEmail);
    expect((await client.from('restaurants').select()).data).toHaveLength(1);
  }
});

test('signing out locally ends that session and no other', async () => {
  const [leaving, staying] = [await newSession(), await newSession()];
  const client = newClient();
  await client.auth.setSession(leaving);
  expect((await client.auth.signOut({ scope: 'local' })).error).toBeNull();
  expect((await newClient().auth.refreshSession(leaving)).error?.code).toBe('refresh_token_not_found');
  // This token is still correctly signed and unexpired, so the error comes from looking up its
  // deleted session.
  expect((await newClient().auth.getUser(leaving.access_token)).error).not.toBeNull();
  expect((await newClient().auth.refreshSession(staying)).error).toBeNull();
});

test('forged tokens and a wrong key are refused; the health check needs neither', async () => {
  const [header, claims, signature] = session.access_token.split('.');
  const encoded = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
  // The first forgery claims to need no signature; the second puts a real signature behind altered
  // claims.
  const forgeries = [
    `${encoded({ alg: 'none' })}.${claims}.`,
    `${header}.${encoded({ sub: ownerId })}.${signature}`,
  ];
  for (const token of forgeries) {
    expect((await connectDevice(url, token).client.from('staff').select()).status).toBe(401);
  }
  // The token itself is valid here, so the 401 comes from the key alone.
  expect((await newClient('wrong').auth.getUser(session.access_token)).error?.status).toBe(401);
  const health = await fetch(`${url}/auth/v1/health`);
  expect([health.status, health.headers.get('content-type')]).toEqual([200, 'application/json']);
});
