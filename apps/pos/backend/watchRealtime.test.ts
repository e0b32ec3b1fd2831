import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it, onTestFinished, vi } from 'vitest';
import { speedUpClock } from '@/platform/testing/speedUpClock';
import { testDevice } from '@/platform/testing/testDevice';

const eventually = (check: () => void) => vi.waitFor(check, { timeout: 15_000, interval: 20 });

/** A device that keeps a count of its restaurant's customers current, with no poll to help it. */
async function watchCustomers() {
  const { url, session, sql, restaurantId } = await createRestaurant({ only: [] });
  const device = testDevice(url);
  const app = await device.start(async () => ({
    ...(await import('./client')),
    ...(await import('./watchRealtime')),
  }));
  await app.getSupabaseClient().auth.setSession(session);

  const seen = { live: false, refreshes: 0, customers: -1 };
  onTestFinished(
    app.watchRealtime({
      name: 'customers',
      table: 'customers',
      filter: `restaurant_id=eq.${restaurantId}`,
      pollMs: null,
      connected: (live) => Object.assign(seen, { live }),
      async refresh() {
        seen.refreshes += 1;
        seen.customers = (await app.getSupabaseClient().from('customers').select('id')).data?.length ?? -1;
      },
    }),
  );
  await eventually(() => expect(seen).toMatchObject({ live: true, customers: 0 }));
  const addCustomers = (count: number) =>
    sql('insert into customers (restaurant_id) select $1 from generate_series(1, $2::int)', [
      restaurantId,
      count,
    ]);
  return { device, seen, addCustomers };
}

it('pays for a burst of 1,000 changes with a handful of refreshes', async () => {
  const { seen, addCustomers } = await watchCustomers();
  seen.refreshes = 0;
  await addCustomers(1_000);
  await eventually(() => expect(seen.customers).toBe(1_000));
  expect(seen.refreshes).toBeLessThanOrEqual(6);
});

it('catches up and listens again after a dropped socket, and after the background', async () => {
  const { device, seen, addCustomers } = await watchCustomers();

  device.dropSockets.emit();
  await eventually(() => expect(seen.live).toBe(false));
  await addCustomers(1);
  await eventually(() => expect(seen).toMatchObject({ live: true, customers: 1 }));

  device.setAppState('background');
  expect(seen.live).toBe(false);
  await addCustomers(1);
  device.setAppState('active');
  await eventually(() => expect(seen).toMatchObject({ live: true, customers: 2 }));

  await addCustomers(1);
  await eventually(() => expect(seen.customers).toBe(3));
});

it('notices a socket that has died without closing, and catches up', async () => {
  speedUpClock();
  const { device, seen, addCustomers } = await watchCustomers();
  device.deafenSockets.emit();
  await addCustomers(1);
  const deafSince = Date.now();
  await eventually(() => expect(seen).toMatchObject({ live: true, customers: 1 }));
  expect(Date.now() - deafSince).toBeLessThan(30_000);
});

/** A watch whose channels say what the test has them say. */
async function watchScriptedChannel() {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const device = testDevice('https://backend.test');
  device.fetch = async () => Response.json({});
  const app = await device.start(async () => ({
    ...(await import('./client')),
    ...(await import('./watchRealtime')),
  }));
  const client = app.getSupabaseClient();
  type Listener = (news: unknown) => void;
  const listeners = new Map<string, Listener>();
  const listen = (kind: string, listener: Listener) => {
    listeners.set(kind, listener);
    return channel;
  };
  const channel: object = {
    on: (kind: string, _filter: object, listener: Listener) => listen(kind, listener),
    subscribe: (listener: Listener) => listen('status', listener),
  };
  const opened = vi.spyOn(client, 'channel').mockReturnValue(channel as never);
  vi.spyOn(client, 'removeChannel').mockResolvedValue('ok');
  const refresh = vi.fn();
  onTestFinished(app.watchRealtime({ name: 'tabs', table: 'tabs', pollMs: null, refresh }));
  const say = (kind: string, news: unknown) => listeners.get(kind)?.(news);
  return { say, opened, refresh };
}

it('gives up a channel that never answers, and tries again', async () => {
  const { opened } = await watchScriptedChannel();
  await vi.advanceTimersByTimeAsync(15_500);
  expect(opened).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(opened).toHaveBeenCalledTimes(2);
});

it('catches up once changes flow, which can be long after the channel was joined, and listens again if they never do', async () => {
  const { say, opened, refresh } = await watchScriptedChannel();
  await vi.advanceTimersByTimeAsync(100);
  say('status', 'SUBSCRIBED');
  await vi.advanceTimersByTimeAsync(3_000);
  refresh.mockClear();
  say('system', { extension: 'postgres_changes', status: 'ok' });
  await vi.advanceTimersByTimeAsync(300);
  expect([refresh.mock.calls.length, opened.mock.calls.length]).toEqual([1, 1]);
  say('system', { extension: 'postgres_changes', status: 'error' });
  await vi.advanceTimersByTimeAsync(1_500);
  expect([refresh.mock.calls.length, opened.mock.calls.length]).toEqual([2, 2]);

  for (let second = 0, refused = 1; second < 50; second += 1) {
    if (opened.mock.calls.length > refused) {
      refused += 1;
      say('status', 'SUBSCRIBED');
      say('system', { extension: 'postgres_changes', status: 'error' });
    }
    await vi.advanceTimersByTimeAsync(1_000);
  }
  // Ever more slowly, as when no channel can be joined.
  expect(opened).toHaveBeenCalledTimes(6);
});
