import { openWorkspace } from '@e2e/reservations/workspacePage';
import { test } from '@e2e/support/test';
import { openService } from '@e2e/tables/servicePage';
import { expect } from '@playwright/test';

test.use({ seed: { only: ['team', 'floor', 'reservations'] } });

test('a time after midnight is booked in the night that the list shows it in', async ({
  till,
  restaurant,
}) => {
  const { press, lookUp } = await openWorkspace(till, restaurant);
  // The list of Friday's late supper runs 22:00 … 23:45, 00:00 … 01:00.
  await press('New reservation', 'Reservation', 'Late supper', 'Select date', '00:30');
  await lookUp('44 7400 123401');
  await press('Save reservation');
  const query = `select date::text from restaurant_reservations where restaurant_id = $1 and time = '00:30'`;
  await expect.poll(() => restaurant.sql(query, [restaurant.restaurantId])).toEqual([{ date: '2026-06-13' }]);
});

test('a party that outgrows its table is not saved into a refusal', async ({ till, restaurant }) => {
  const { press, tapTable, stored } = await openWorkspace(till, restaurant);
  await tapTable('T10');
  await press('Reschedule', 'Select date', 'More guests', '13:15', 'Save reservation');
  await expect.poll(() => stored('Grace Whitfield', '13:15')).toMatchObject({ party_size: 3 });
});

test('the floor says so when another device got a walk-in’s table first', async ({ till, restaurant }) => {
  const { page } = till;
  const { button, tapTables } = await openService(till, restaurant);
  await tapTables('T4');
  await button('New walk in').tap();
  await page.getByRole('button', { name: /^Now, \d/ }).tap();
  const reconnect = await till.failRequests('apply_pos_reservation_operation');
  await button('Save reservation').tap();
  await expect(button('Save reservation')).toBeHidden();
  await restaurant.sql.insert('restaurant_reservations', [
    {
      restaurant_id: restaurant.restaurantId,
      guest_name: 'First party',
      party_size: 2,
      date: '2026-06-12',
      time: '12:30',
      table_id: restaurant.seeded.floor.tableIds.T4,
    },
  ]);
  await reconnect();
  await expect(page.getByText(/already reserved|not synced|not saved/).first()).toBeVisible({
    timeout: 25_000,
  });
});

test('a change that was refused stays marked after its notice is closed, until staff choose again', async ({
  till,
  newTill,
  restaurant,
}) => {
  const { page } = till;
  const here = await openWorkspace(till, restaurant);
  const there = await openWorkspace(await newTill({ name: 'Host stand' }), restaurant);
  async function moveGuests(tablet: typeof here, from: string, to: string) {
    await tablet.tapTable(from);
    await tablet.press('Change table');
    await tablet.tapTable(to);
  }
  const storedTable = () => here.stored('Hugo Fontaine', '13:00').then((booking) => booking?.table_name);
  await till.goOffline();
  await moveGuests(here, 'T7', 'T5');
  await moveGuests(there, 'T7', 'T4');
  await expect.poll(() => storedTable()).toBe('T4');
  await till.goOnline();
  const refusal = here.text('Hugo Fontaine: This reservation was changed on another device.');
  await expect(refusal).toBeVisible();
  await page.getByRole('button', { name: 'Dismiss notification' }).tap();
  await expect(refusal).toBeHidden();

  await here.slot('13:00').tap();
  await expect(here.row('Hugo Fontaine')).toHaveAccessibleName(/T5, not saved$/);
  await here.row('Hugo Fontaine').tap();
  await expect(refusal).toBeVisible();
  await here.press('Change table');
  await here.tapTable('T7');
  await expect.poll(() => storedTable()).toBe('T7');
  await expect(here.row('Hugo Fontaine')).toHaveAccessibleName(/T7, confirmed$/);
});
