import { createRestaurant, type TestRestaurant } from '@local-backend/testing/createRestaurant';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { expect, onTestFinished, test } from 'vitest';
import { speedUpClock } from '@/platform/testing/speedUpClock';
import { signedInDevice } from '@/session/testing/signedInDevice';

const PATIENT = { timeout: 15_000 };

async function display(restaurant: TestRestaurant) {
  const device = await signedInDevice(restaurant);
  const idsAsked: unknown[] = [];
  device.onRequests('ids=', (url) => idsAsked.push(new URL(url).searchParams.get('ids')?.split(',').length));
  const app = await device.startUnlocked(async () => ({
    ...(await import('./liveKitchen')),
    ...(await import('@/backend/testModeStore')),
    ...(await import('@/ui/notices/showNotices')),
  }));
  const kitchen = app.createLiveKitchen(restaurant.restaurantId);
  const lock = kitchen.start();
  onTestFinished(lock);
  kitchen.setActive(true);
  await expect.poll(() => kitchen.state.get().connectionReady, PATIENT).toBe(true);
  const rows = () => kitchen.state.get().feed?.orders ?? [];
  return { app, device, kitchen, lock, idsAsked, rows, ids: () => rows().map(({ id }) => String(id)) };
}

test('details are read only when asked for, twenty at a time', async () => {
  const restaurant = await createRestaurant({ only: ['team'] });
  const order = { restaurant_id: restaurant.restaurantId, order_number: '1' };
  await restaurant.sql.insert('orders', Array(45).fill(order));
  const { kitchen, idsAsked, rows, ids } = await display(restaurant);
  const summaries = () => rows().filter((row) => row.kds_summary).length;
  expect(summaries()).toBe(45);

  kitchen.ensureDetails(ids());
  await expect.poll(summaries, PATIENT).toBe(0);
  expect(idsAsked).toEqual([20, 20, 5]);
});

test('follows its own mode’s orders as they come and go, also through the background', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'menu'] });
  const { app, device, ids } = await display(restaurant);
  const practice = await placeOnlineOrder(restaurant, { isTest: true });
  const first = await placeOnlineOrder(restaurant);
  await expect.poll(ids, PATIENT).toEqual([first.orderId]);

  device.setAppState('background');
  const second = await placeOnlineOrder(restaurant);
  await restaurant.sql("update orders set status = 'declined' where id = $1", [first.orderId]);
  device.setAppState('active');
  await expect.poll(ids, PATIENT).toEqual([second.orderId]);

  await restaurant.sql('delete from orders where id = $1', [second.orderId]);
  await expect.poll(ids, PATIENT).toEqual([]);
  await app.saveTestMode(restaurant.restaurantId, true);
  await expect.poll(ids, PATIENT).toEqual([practice.orderId]);
});

test('orders appear, and can be accepted, while nothing tells of changes', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'menu'] });
  const { device, kitchen, rows, ids } = await display(restaurant);
  const outage = setInterval(device.dropSockets.emit, 1);
  onTestFinished(() => clearInterval(outage));
  await expect.poll(() => kitchen.state.get().connectionReady).toBe(false);
  const { orderId } = await placeOnlineOrder(restaurant);
  await expect.poll(ids, PATIENT).toEqual([orderId]);
  const second = await placeOnlineOrder(restaurant);
  await expect.poll(ids, PATIENT).toEqual([orderId, second.orderId]);
  kitchen.ensureDetails([orderId]);
  await expect
    .poll(() => {
      kitchen.act({ orderId, revision: 0, action: 'accept' });
      return rows()[0]?.status;
    }, PATIENT)
    .toBe('accepted');
});

test('an order whose news is lost appears within a minute', async () => {
  speedUpClock();
  const restaurant = await createRestaurant({ only: ['team'] });
  const { ids } = await display(restaurant);
  const [order] = await restaurant.sql<{ id: string }>(
    `insert into orders (restaurant_id, placed_at, order_number)
     values ($1, now(), set_config('gateway.unwatched', 'on', true)) returning id`,
    [restaurant.restaurantId],
  );
  await expect.poll(ids, PATIENT).toEqual([order?.id]);
});

test('a ticket that a cook has just completed does not come back with other news of its order', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'menu'] });
  const { orderId } = await placeOnlineOrder(restaurant);
  const { device, kitchen, rows, ids } = await display(restaurant);
  kitchen.ensureDetails([orderId]);
  await expect.poll(() => rows()[0]?.kds_summary, PATIENT).toBeUndefined();
  device.holdNextRequest('pos_kds_action');

  kitchen.act({ orderId, revision: 0, action: 'complete' });
  await restaurant.sql('update orders set updated_at = now() where id = $1', [orderId]);
  const next = await placeOnlineOrder(restaurant);
  await expect.poll(ids, PATIENT).toEqual([orderId, next.orderId]);
  expect(rows()[0]?.kds_completed_at).toBeTruthy();
});

test('what kept its orders from being read is forgotten once the display is hidden, as it may have passed by the next look', async () => {
  const { device, kitchen } = await display(await createRestaurant({ only: ['team'] }));
  const error = () => kitchen.state.get().error;
  device.failRequests('', Response.json({ error: 'Too many requests.' }, { status: 429 }));
  kitchen.setActive(false);
  kitchen.setActive(true);
  await expect.poll(error, PATIENT).toBe('Too many requests.');
  kitchen.setActive(false);
  expect(error()).toBe('');
});

test.each([
  { arrives: true, revision: 2, notices: [] },
  {
    arrives: false,
    revision: 0,
    notices: [{ message: expect.stringMatching(/^Connection unavailable.* Check the ticket/) }],
  },
])(
  'what a cook pressed just before a lock is done, or staff read that it was not ($arrives)',
  async ({ arrives, revision, notices }) => {
    const restaurant = await createRestaurant({ only: ['team', 'menu'] });
    const { orderId } = await placeOnlineOrder(restaurant);
    const { app, device, kitchen, lock, rows } = await display(restaurant);
    kitchen.ensureDetails([orderId]);
    await expect.poll(() => rows()[0]?.kds_summary, PATIENT).toBeUndefined();
    if (!arrives) device.failRequests('pos_kds_action');

    kitchen.act({ orderId, revision: 0, action: 'accept' });
    kitchen.act({ orderId, revision: 0, action: 'complete' });
    lock();
    const sql = 'select kds_revision from orders where id = $1';
    await expect
      .poll(async () => [await restaurant.sql.value(sql, [orderId]), app.noticeStore.get()], PATIENT)
      .toMatchObject([revision, notices]);
  },
);

test('a cook who is back at the display reads that a tap came before its orders were current', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'menu'] });
  const { orderId } = await placeOnlineOrder(restaurant);
  const { app, kitchen, rows } = await display(restaurant);
  kitchen.ensureDetails([orderId]);
  await expect.poll(() => rows()[0]?.kds_summary, PATIENT).toBeUndefined();
  kitchen.setActive(false);
  kitchen.setActive(true);
  kitchen.act({ orderId, revision: 0, action: 'accept' });
  expect(app.noticeStore.get()).toMatchObject([{ title: 'Ticket not changed' }]);
});
