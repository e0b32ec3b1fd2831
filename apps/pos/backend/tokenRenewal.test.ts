import { createRestaurant, type TestRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it, onTestFinished, vi } from 'vitest';
import { isConnectionError } from '@/lib/posErrorMessages';
import { testDevice } from '@/platform/testing/testDevice';
import { signedInDevice } from '../session/testing/signedInDevice';

async function withExpiredToken({ clockIsBehind = false } = {}) {
  const restaurant = await createRestaurant({ only: [] });
  const expired = await restaurant.control<TestRestaurant['session']>('new-session', {
    accountId: restaurant.ownerId,
    lifeSeconds: -60,
  });
  const session = clockIsBehind ? { ...expired, expires_at: restaurant.session.expires_at } : expired;
  const device = await signedInDevice(restaurant);
  for (const key of device.secureStore.keys()) device.secureStore.set(key, JSON.stringify(session));
  const app = await device.start(async () => ({ ...(await import('./rpc')), ...(await import('./webApi')) }));
  const calls = [
    () => app.callRpc('get_pos_register_state', { p_restaurant_id: restaurant.restaurantId }),
    () => app.callWebApi('/api/pos-auth/context', { signedOut: 'Sign in.', failed: 'Failed.' }),
  ];
  return { device, calls };
}

it.each([
  ['the network is down', undefined],
  ['the backend is overloaded', Response.json({ msg: 'Slow down' }, { status: 429 })],
  ['a proxy answers', new Response('<html>', { status: 403 })],
])('keeps the session while %s, and renews it at the first call afterwards', async (_, answer) => {
  const { device, calls } = await withExpiredToken();
  const mend = device.failRequests('', answer);
  for (const call of calls) await expect(call()).rejects.toSatisfy(isConnectionError);
  mend();
  for (const call of calls) await expect(call()).resolves.toBeTruthy();
});

it('renews once for all the calls that are rejected with a token it thought was good', async () => {
  const { device, calls } = await withExpiredToken({ clockIsBehind: true });
  const renewals = device.recordRequests('/auth/v1/token');
  await Promise.all([...calls, ...calls].map((call) => call()));
  expect(renewals).toHaveLength(1);
});

it('repeats no request as the account that has signed in since it left', async () => {
  const { device, calls } = await withExpiredToken({ clockIsBehind: true });
  const newcomer = await createRestaurant({ only: [] });
  const before = new Map(device.secureStore);
  const tokens = new Set<string | null>();
  device.onRequests('', (_, init) => {
    tokens.add(new Headers(init?.headers).get('authorization'));
    for (const key of before.keys()) device.secureStore.set(key, JSON.stringify(newcomer.session));
  });
  for (const call of calls) {
    for (const [key, session] of before) device.secureStore.set(key, session);
    await expect(call()).rejects.toMatchObject({ status: 401 });
  }
  expect(tokens).not.toContain(`Bearer ${newcomer.session.access_token}`);
});

it('renews once, not at every call, on a tablet whose clock is a day ahead', async () => {
  const { device, calls } = await withExpiredToken();
  const renewals = device.recordRequests('/auth/v1/token');
  device.fetch = async (url, init) => {
    const response = await fetch(url, init);
    if (!url.includes('/auth/v1/token')) return response;
    // Unlike the local backend, a hosted one dates the token by its own clock.
    const session = (await response.json()) as object;
    return Response.json({ ...session, expires_at: Math.floor(Date.now() / 1000) - 82_800 });
  };
  for (const call of calls) await call();
  expect(renewals).toHaveLength(1);
});

it('works on with a renewed token that a full disk cannot hold', async () => {
  const { device, calls } = await withExpiredToken({ clockIsBehind: true });
  vi.spyOn(device.secureStore, 'set').mockImplementation(() => {
    throw new Error('No space left on device');
  });
  for (const call of calls) await expect(call()).resolves.toBeTruthy();
});

it('does not call a session ended that the keystore still holds', async () => {
  const device = testDevice();
  const { authStorage } = await device.start(() => import('./authStorage'));
  await authStorage.setItem('session', 'stored');
  vi.spyOn(device.secureStore, 'delete').mockImplementation(() => {
    throw new Error('Keystore unavailable');
  });
  await expect((async () => authStorage.removeItem('session'))()).rejects.toThrow('Keystore');
});

it('gives up on a session that the keystore has never read, so that the owner can sign in again', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const device = testDevice();
  const { authStorage } = await device.start(() => import('./authStorage'));
  const read = vi.spyOn(device.secureStore, 'get').mockImplementation(() => {
    throw new Error('Invalid key blob');
  });
  await expect(authStorage.getItem('session')).rejects.toThrow('Invalid key blob');
  vi.advanceTimersByTime(20_000);
  expect(await authStorage.getItem('session')).toBeNull();
  // Signed out in the middle of service, the till would take no order.
  read.mockReturnValueOnce('stored');
  await authStorage.getItem('session');
  await expect(authStorage.getItem('session')).rejects.toThrow('Invalid key blob');
});
