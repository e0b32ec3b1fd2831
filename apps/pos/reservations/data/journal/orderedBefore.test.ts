import { randomUUID } from 'node:crypto';
import { createRestaurant } from '@backend/testing/createRestaurant';
import { fireTab } from '@backend/testing/fireTab';
import { sampleLine, saveLines } from '@backend/testing/sampleTab';
import { expect, test } from 'vitest';
import { profileOf } from '@/platform/simulator/printers/printerModels';
import type { Booking } from '../../model/booking';
import { draftOf } from '../../testing/bookingFixtures';
import { bookingTablet, NOON, unbookedRestaurant } from '../../testing/bookingTablet';

test('staff hear that guests have ordered by QR at a table before those who booked it are seated there', async () => {
  const restaurant = await createRestaurant({ only: ['menu', 'floor', 'reservations'], now: NOON });
  const { restaurantId, seeded, sql, control } = restaurant;
  await sql('delete from restaurant_reservations where restaurant_id = $1', [restaurantId]);
  const tablet = await bookingTablet(restaurant);
  const titles = () => tablet.app.noticeStore.get().map(({ title }) => title);
  const arriveAt = async (table: string) => {
    const draft = draftOf({ table_id: seeded.floor.tableIds[table], time: '12:45' });
    const { id } = await tablet.app.saveBooking(restaurantId, draft);
    await tablet.sync();
    await tablet.seat(id);
    await tablet.sync();
  };

  for (const table of ['T4', 'T6']) await control('order-by-qr', { table });
  await restaurant.advanceClock(5 * 60_000);
  await arriveAt('T5');
  await arriveAt('T4');
  await expect.poll(titles).toEqual(['Guests at T4 have already ordered']);
  await arriveAt('T6');
  await expect.poll(titles).toEqual(['T4', 'T6'].map((table) => `Guests at ${table} have already ordered`));
});

test.each([
  ['T6', 'T6'],
  ['P1', 'T5 Terrace'],
])(
  'staff hear that the kitchen has paper with the old table once guests who are being cooked for have changed theirs (%s)',
  async (to, name) => {
    const restaurant = await unbookedRestaurant();
    const { restaurantId, rpc, sql, table } = restaurant;
    if (to === 'P1') await sql(`update restaurant_tables set name = 'T5' where id = $1`, [table('P1')]);
    const tablet = await bookingTablet(restaurant);
    const { register } = tablet.device;
    const news = () => tablet.app.noticeStore.get().map(({ message }) => message);
    const { id } = await tablet.app.saveBooking(
      restaurantId,
      draftOf({ table_id: table('T4'), time: '12:45' }),
    );
    await tablet.sync();
    await tablet.seat(id);
    await tablet.sync();

    async function moveTo(name: string) {
      const [booking] = (await tablet.reload()).rows;
      await tablet.edit(booking as Booking, { table_id: table(name) });
      await tablet.sync();
    }
    await moveTo('T5');
    const session = await sql.value<string>('select id from table_sessions where restaurant_id = $1', [
      restaurantId,
    ]);
    const at = { p_restaurant_id: restaurantId, p_session_id: session };
    const request = { ...register.at, ...at, p_staff_id: register.staffId, p_request_id: randomUUID() };
    const { id: tabId } = await rpc<{ id: string }>('open_pos_session_ticket', request);
    await saveLines(restaurant, { id: tabId, staffId: register.staffId }, [sampleLine('Soup', 650)]);
    await fireTab(restaurant, register, tabId);
    await tablet.app.setPrinterRole(restaurantId, 'kitchen', profileOf('counter'), true);
    await moveTo(to);
    await expect.poll(news).toEqual([`Dishes for ${name} are on paper tickets that still say T5.`]);
  },
);
