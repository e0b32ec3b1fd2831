import { setTimeout } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { DAY, draftOf } from '../testing/bookingFixtures';
import { bookingTablet, unbookedRestaurant } from '../testing/bookingTablet';
import { storageKey } from './storageKey';

async function setUp() {
  const restaurant = await unbookedRestaurant();
  const { restaurantId, sql } = restaurant;
  const tablet = await bookingTablet(restaurant);
  const store = new tablet.app.ReservationStore(restaurantId);
  const insert = (guest_name: string, time: string) =>
    sql.insert('restaurant_reservations', [
      { restaurant_id: restaurantId, guest_name, time, date: DAY, party_size: 2 },
    ]);
  const names = () => store.getSnapshot().rows.map(({ guest_name }) => guest_name);
  return { ...restaurant, tablet, store, insert, names };
}

test('follows the feed: a booking of this tablet shows once, and leaves when moved away or deleted', async () => {
  const { tablet, store, insert, names, stored, sql, restaurantId } = await setUp();
  const change = (statement: string, name: string) =>
    sql(`${statement} where restaurant_id = $1 and guest_name = $2`, [restaurantId, name]);
  await store.load(DAY, DAY);
  const applyChange = vi.spyOn(store, 'applyChange');
  onTestFinished(store.watch());
  await insert('Late', '21:00');
  // Changes made before the channel is open are not delivered.
  await vi.waitFor(async () => {
    await change(`update restaurant_reservations set notes = ''`, 'Late');
    expect(applyChange).toHaveBeenCalled();
  }, 10_000);

  tablet.device.loseNextAnswer('apply_pos_reservation_operation');
  await tablet.app.saveBooking(restaurantId, draftOf({ guest_name: 'Vip', guest_phone: '+447400123400' }));
  await expect.poll(stored).toHaveLength(2);
  await store.refresh();
  expect(names()).toEqual(['Vip', 'Late']);
  await tablet.sync();
  await store.refresh();
  await change(`update restaurant_reservations set notes = 'Cake'`, 'Vip');
  await expect
    .poll(() => store.getSnapshot().rows[0])
    .toMatchObject({ notes: 'Cake', customer: { customer_group: 'vip' } });

  await change('update restaurant_reservations set date = date + 5', 'Late');
  await change('delete from restaurant_reservations', 'Vip');
  await expect.poll(names).toEqual([]);
});

test('a load keeps unchanged rows, and does not undo what changed while it ran', async () => {
  const { tablet, store, insert, names, stored } = await setUp();
  for (const [name, time] of Object.entries({ A: '18:00', B: '19:00', C: '20:00' })) await insert(name, time);
  const firstLoad = store.load(DAY, DAY);
  expect(store.getSnapshot().loading).toBe(true);
  await firstLoad;
  const loaded = store.getSnapshot();
  await store.refresh();
  expect(store.getSnapshot()).toBe(loaded);

  const [a, b] = await stored();
  const refresh = store.refresh();
  store.applyChange({ eventType: 'DELETE', old: { ...a }, new: {} });
  store.applyChange({
    eventType: 'UPDATE',
    old: {},
    new: { ...b, time: '22:00', updated_at: `${DAY}T23:00:00Z` },
  });
  store.applyChange({ eventType: 'UPDATE', old: {}, new: { ...b } });
  await refresh;
  expect(names()).toEqual(['C', 'B']);

  tablet.device.online.set(false);
  await store.load('2026-07-01', '2026-07-02');
  expect(store.getSnapshot()).toEqual({
    rows: [],
    loading: false,
    error: 'Only previously loaded dates are available offline.',
  });
});

test('a burst of changes in the feed, as when a room is renamed, is drawn in one go', async () => {
  const { store, insert, stored } = await setUp();
  for (const name of ['A', 'B', 'C']) await insert(name, '18:00');
  await store.load(DAY, DAY);
  const drawn = vi.fn();
  store.subscribe(drawn);
  const change = { room_name: 'Garden', updated_at: `${DAY}T23:00:00Z` };
  for (const row of await stored())
    store.applyChange({ eventType: 'UPDATE', old: {}, new: { ...row, ...change } });
  await expect
    .poll(() => store.getSnapshot().rows.map(({ room_name }) => room_name))
    .toEqual(['Garden', 'Garden', 'Garden']);
  expect(drawn).toHaveBeenCalledOnce();
});

test('a first load that outlasts the start of the feed is shown, and then brought up to date', async () => {
  const { tablet, store, insert, names } = await setUp();
  await insert('Early', '18:00');
  tablet.device.fetch = async (url, init) => {
    const answer = await fetch(url, init);
    if (url.includes('/restaurant_reservations') && names().length === 0) await setTimeout(1_000);
    return answer;
  };
  const load = store.load(DAY, DAY);
  onTestFinished(store.watch());
  await setTimeout(100);
  await insert('Late', '21:00');
  await load;
  expect(names()).toContain('Early');
  await expect.poll(names).toEqual(['Early', 'Late']);
});

test('a read that fails while the connection holds is made up for, though the feed says nothing more', async () => {
  const { tablet, store, insert, names } = await setUp();
  await store.load(DAY, DAY);
  await insert('Ada', '18:00');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const mend = tablet.device.failRequests('');
  await store.refresh();
  expect(names()).toEqual([]);

  mend();
  await vi.advanceTimersByTimeAsync(5_000);
  await vi.waitFor(() => expect(names()).toEqual(['Ada']));
});

test('a new tablet, which has no bookings to show meanwhile, asks again too, and tells staff once', async () => {
  const { tablet, insert, restaurantId } = await setUp();
  await insert('Ada', '18:00');
  await tablet.app.largeValues.removeItem(storageKey(restaurantId, 'window'));
  await tablet.restart();
  const store = new tablet.app.ReservationStore(restaurantId);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  tablet.device.loseNextAnswer('/restaurant_reservations');
  await store.load(DAY, DAY);
  const told = vi.fn();
  store.subscribe(told);
  await vi.advanceTimersByTimeAsync(5_000);
  await vi.waitFor(() => expect(store.getSnapshot().rows).toHaveLength(1));
  expect(told).toHaveBeenCalledOnce();
});

test('a busy month is shown, though its pages take longer together than one read may', async () => {
  const { tablet, store, names, sql, restaurantId } = await setUp();
  await sql(
    `insert into restaurant_reservations (restaurant_id, guest_name, time, date, party_size)
     select $1, 'Guest', '18:00', $2, 2 from generate_series(1, 1000)`,
    [restaurantId, DAY],
  );
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  tablet.device.beforeRequests('/restaurant_reservations', () => vi.advanceTimersByTimeAsync(8_000));
  await store.load(DAY, DAY);
  expect(names()).toHaveLength(1_000);
});

test('shows what the tablet knows until a slow line has answered', async () => {
  const { tablet, insert, names, store, sql, restaurantId } = await setUp();
  await insert('Tom', '19:00');
  await insert('Ada', '20:00');
  await tablet.reload();
  await sql(`delete from restaurant_reservations where restaurant_id = $1 and guest_name = 'Ada'`, [
    restaurantId,
  ]);
  const answer = tablet.device.holdNextAnswer('/restaurant_reservations');
  const load = store.load(DAY, DAY);
  await expect.poll(names).toEqual(['Tom', 'Ada']);
  expect(store.getSnapshot().loading).toBe(true);
  answer.release();
  await load;
  expect(names()).toEqual(['Tom']);
});
