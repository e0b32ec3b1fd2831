/*
 * Runs the database's own clock, stamping and revision logic through a real test backend. Each
 * test creates restaurants of its own and narrows its queries to their ids, so a shifted clock or
 * a counted change in one test does not disturb another.
 */
import { expect, test } from 'vitest';
import { createRestaurant } from '../testing/createRestaurant';

const HOUR_MS = 3_600_000;

test("rows are stamped by their own restaurant's clock, and its day turns at local midnight", async () => {
  const moved = await createRestaurant({ only: [], now: '2020-06-12T22:30:00Z' });
  const other = await createRestaurant({ only: [] });
  const today = () => moved.sql.call('private.today', { p_restaurant_id: moved.restaurantId });
  expect(await today()).toBe('2020-06-12');
  // This makes it 23:30 in UTC, still 12 June there, so the 13th can only come from a local time
  // ahead of UTC.
  await moved.advanceClock(HOUR_MS);
  expect(await today()).toBe('2020-06-13');

  const tabs = [moved, other].map(({ restaurantId }) => ({ restaurant_id: restaurantId, tab_number: 1 }));
  const [movedTab, otherTab] = await moved.sql.insert<{ opened_at: string }>('tabs', tabs);
  expect(movedTab?.opened_at).toMatch(/^2020-06-12T23:30:.*\+00:00$/);
  // No `now` was given for this restaurant, so its row from the same insert must lie near real
  // time.
  expect(Math.abs(Date.parse(otherTab!.opened_at) - Date.now())).toBeLessThan(HOUR_MS);
});

test('updated_at rises with every change, as text and as an instant, even when the clock goes back', async () => {
  const { sql, restaurantId, advanceClock } = await createRestaurant({ only: [] });
  const touch = () =>
    sql.value<string>('update staff set is_active = true where restaurant_id = $1 returning updated_at', [
      restaurantId,
    ]);
  let previous = await touch();
  await advanceClock(-HOUR_MS);
  // The first pass compares with a stamp from before the clock went back; the later ones compare
  // changes made in quick succession.
  for (let count = 0; count < 20; count++) {
    const next = await touch();
    expect([next > previous, Date.parse(next) > Date.parse(previous)]).toEqual([true, true]);
    previous = next;
  }
});

test('a topic is revised once for each transaction', async () => {
  const { sql, restaurantId } = await createRestaurant({ only: [] });
  await sql(`call private.revise_on_change('customers', 'campaigns')`);
  const guests = [1, 2, 3].map(() => ({ restaurant_id: restaurantId }));
  await sql.insert('customers', guests);
  await sql('delete from customers where restaurant_id = $1', [restaurantId]);
  // Three inserted rows count once and the delete once more, so the revision is 2, not 4.
  expect(
    await sql('select topic, revision from pos_data_revisions where restaurant_id = $1', [restaurantId]),
  ).toEqual([{ topic: 'campaigns', revision: 2 }]);
});
