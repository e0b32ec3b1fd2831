import { press } from '@e2e/support/buttons';
import { swipe, touch } from '@e2e/support/fingers';
import { test } from '@e2e/support/test';
import { expect } from '@playwright/test';
import { openCalendar } from './calendarPage';

test.use({ seed: { only: ['team', 'floor', 'reservations'] } });

test('the week is pinched and panned, a card opens, and a free cell is booked for all to see', async ({
  till,
  newTill,
  restaurant,
}) => {
  const { page } = till;
  const calendar = await openCalendar(till);
  const hourWidth = async () => Math.round((await calendar.hourX('13:00')) - (await calendar.hourX('12:00')));
  const shownDay = page.getByRole('button', { name: 'Choose date' });
  expect(await hourWidth()).toBe(110);

  const fingers = await touch(page, { x: 500, y: 400 }, { x: 900, y: 400 });
  await fingers.moveTo(
    [
      { x: 620, y: 400 },
      { x: 780, y: 400 },
    ],
    5,
  );
  await fingers.lift();
  await expect.poll(hourWidth).toBe(55);

  const unassigned = calendar.cards.filter({ hasText: 'Unassigned' }).filter({ hasText: '19:30' }).first();
  // A drag that starts on a card opens nothing.
  await swipe(page, await calendar.middleOf(unassigned), { x: -200 }, 5);
  await calendar.tapCard(unassigned);
  const assignTable = page.getByText('Assign table');
  await expect(assignTable).toBeVisible();
  await till.pressBack();
  await expect(assignTable).toHaveCount(0);

  await expect(shownDay).toHaveText('Fri Jun 12');
  for (const x of [-700, -700]) await swipe(page, { x: 1200, y: 400 }, { x }, 5);
  await expect(shownDay).toHaveText('Sat Jun 13');

  const other = await openCalendar(await newTill({ name: 'Host stand' }));
  const cell = await calendar.cell('T1', '15:00', 1);
  await calendar.tapAt(cell);
  await press(page, 'Select date');
  await press(page, '15:00');
  await page.getByLabel('Customer phone number including country code').fill('+447400123400');
  await press(page, 'Look up customer');
  await press(page, 'Save reservation');

  await expect(other.cards.filter({ hasText: 'Amelia Clarke' }).filter({ hasText: '15:00' })).toHaveCount(1);
  // The next guest’s table is chosen from the same view.
  expect(await calendar.cell('T1', '15:00', 1)).toEqual(cell);
  const stored = await restaurant.sql(
    `select date::text, table_id from restaurant_reservations where restaurant_id = $1 and time = '15:00'`,
    [restaurant.restaurantId],
  );
  expect(stored).toEqual([{ date: '2026-06-13', table_id: restaurant.seeded.floor.tableIds.T1 }]);
});

test.describe('without a room', () => {
  test.use({ seed: { only: ['team'] } });

  test('the calendar can be the first thing that the app draws', async ({ till }) => {
    await till.goTo('Reservations');
    await expect(till.page.getByText('No room available')).toBeVisible();
    await till.page.getByRole('tab', { name: 'Calendar', exact: true }).tap();
    await press(till.page, 'Choose date');
    await press(till.page, 'Cancel');
    await expect(till.page.getByText('No table assigned')).toBeVisible();

    await till.goTo('Restaurant');
    await expect(till.page.getByRole('button', { name: 'Join tables' })).toBeDisabled();
  });
});
