/*
 * Checks that seating a booked party raises a notice when guests at that table have already
 * ordered by QR, using one tablet and a backend with a movable clock.
 */
import { createRestaurant } from '@backend/testing/createRestaurant';
import { expect, test } from 'vitest';
import { draftOf } from '../../testing/bookingFixtures';
import { bookingTablet, NOON } from '../../testing/bookingTablet';

test('staff hear that guests have ordered by QR at a table before those who booked it are seated there', async () => {
  const restaurant = await createRestaurant({ only: ['menu', 'floor', 'reservations'], now: NOON });
  const { restaurantId, seeded, sql, control } = restaurant;
  await sql('delete from restaurant_reservations where restaurant_id = $1', [restaurantId]);
  const tablet = await bookingTablet(restaurant);
  const titles = () => tablet.app.noticeStore.get().map(({ title }) => title);
  // Syncs between booking and seating, so the arrival concerns a booking the backend already
  // knows.
  const arriveAt = async (table: string) => {
    const draft = draftOf({ table_id: seeded.floor.tableIds[table], time: '12:45' });
    const { id } = await tablet.app.saveBooking(restaurantId, draft);
    await tablet.sync();
    await tablet.seat(id);
    await tablet.sync();
  };

  for (const table of ['T4', 'T6']) await control('order-by-qr', { table });
  await restaurant.advanceClock(5 * 60_000);
  // Nobody ordered at T5, so this arrival must add no notice; the exact list after T4 would reveal
  // one. Polling allows for notices that appear after the sync.
  await arriveAt('T5');
  await arriveAt('T4');
  await expect.poll(titles).toEqual(['Guests at T4 have already ordered']);
  await arriveAt('T6');
  await expect.poll(titles).toEqual(['T4', 'T6'].map((table) => `Guests at ${table} have already ordered`));
});
