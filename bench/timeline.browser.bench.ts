import { saveFullRoom } from '@e2e/floor/floorPage';
import { centreOf, touch } from '@e2e/support/fingers';
import { test } from '@e2e/support/test';
import { commitsDuring, timeToPaint, trackCommits } from './support/browser';
import { figuresOf } from './support/figures';

const report = figuresOf('Reservations workspace');

test.use({ seed: { only: ['team', 'floor', 'reservations'] } });

/** 25 bookings for each table, on different days of the month ahead. */
const BOOK_EVERY_TABLE = `
  insert into restaurant_reservations (restaurant_id, experience_id, table_id, guest_name, party_size, date, time)
  select $1, $2, place.id, 'Guest ' || turn, 2,
         private.today($1) + ((place.number + turn) % 32)::int, time '08:00' + (place.number % 52) * interval '15 minutes'
  from (select id, row_number() over () as number from restaurant_tables where room_id = $3) place,
       generate_series(1, 25) turn`;

const isShown = (selector: string) => document.querySelector(selector) !== null;

test('opening and scrubbing with 200 tables and 5,000 bookings', async ({ newTill, restaurant }) => {
  const { restaurantId, seeded, sql } = restaurant;
  await sql('delete from restaurant_reservations where restaurant_id = $1', [restaurantId]);
  await saveFullRoom(restaurant);
  await sql(BOOK_EVERY_TABLE, [
    restaurantId,
    seeded.reservations.experienceIds['All-day dining'],
    seeded.floor.rooms[0]!.id,
  ]);
  const till = await newTill({ beforeStart: ({ page }) => trackCommits(page) });
  const { page } = till;
  const open = (selector: string) => timeToPaint(page, () => till.goTo('Reservations'), isShown, selector);

  // The drawing engine is fetched once per start, by whichever floor screen comes first.
  await till.goTo('Restaurant');
  await page.getByRole('img', { name: /^Room canvas/ }).waitFor();
  const started = Date.now();
  report('First opening, to the timeline', await open('[aria-label^="08:00, "]'), {
    budget: 500,
    unit: 'ms',
  });
  await page.locator('[aria-label*="tables occupied"]').first().waitFor({ timeout: 60_000 });
  report('First opening, to the last booking loaded', Date.now() - started, { unit: 'ms' });

  const { x, y } = await centreOf(page.getByRole('group', { name: 'Reservation timeline' }));
  const finger = await touch(page, { x, y });
  await finger.moveTo([{ x, y: y - 20 }]);
  const withinAQuarter = await commitsDuring(page, () => finger.moveTo([{ x, y: y - 80 }], 20));
  report('Renders in 20 frames of a scrub within a quarter hour', withinAQuarter, {
    budget: 2,
    unit: 'renders',
  });
  const twoHours = await commitsDuring(page, () => finger.moveTo([{ x, y: y - 80 - 268 }], 60));
  report('Renders in 60 frames of a scrub over eight quarter hours', twoHours, {
    budget: 20,
    unit: 'renders',
  });
  await finger.lift();

  await till.goTo('Order taking');
  report('Returning to it', await open('[aria-label^="Room canvas"] canvas'), { budget: 500, unit: 'ms' });
});
