import { expect, test } from 'vitest';
import { createRestaurant, type TestRestaurant } from '../testing/createRestaurant';
import { openRegister } from '../testing/openRegister';

const HOUR_MS = 3_600_000;

test("rows are stamped by their own restaurant's clock, and its day turns at local midnight", async () => {
  const moved = await createRestaurant({ only: [], now: '2020-06-12T22:30:00Z' });
  const other = await createRestaurant({ only: [] });
  const today = () => moved.sql.call('private.today', { p_restaurant_id: moved.restaurantId });
  expect(await today()).toBe('2020-06-12');
  await moved.advanceClock(HOUR_MS);
  expect(await today()).toBe('2020-06-13');

  const tabs = [moved, other].map(({ restaurantId }) => ({ restaurant_id: restaurantId, tab_number: 1 }));
  const [movedTab, otherTab] = await moved.sql.insert<{ opened_at: string }>('tabs', tabs);
  expect(movedTab?.opened_at).toMatch(/^2020-06-12T23:30:.*\+00:00$/);
  expect(Math.abs(Date.parse(otherTab!.opened_at) - Date.now())).toBeLessThan(HOUR_MS);
});

test("a change is awaited by its restaurant's clock where that runs behind, and else by the real one", async () => {
  const now = '2020-06-12T22:30:00Z';
  const moved = await createRestaurant({ only: [], now });
  const other = await createRestaurant({ only: [] });
  async function statusOf({ client, restaurantId }: TestRestaurant, clock: string | number, minutes: number) {
    const until = new Date(new Date(clock).getTime() + minutes * 60_000).toISOString();
    const read = client.rpc('get_pos_register_state', { p_restaurant_id: restaurantId });
    return (await read.setHeader('x-pos-until', until)).status;
  }
  for (const [restaurant, clock] of [[moved, now] as const, [other, Date.now()] as const]) {
    expect(await statusOf(restaurant, clock, 10)).toBe(200);
    expect(await statusOf(restaurant, clock, -10)).toBe(412);
  }
});

test('updated_at rises with every change, as text and as an instant, even when the clock goes back', async () => {
  const { sql, restaurantId, advanceClock } = await createRestaurant({ only: [] });
  const touch = () =>
    sql.value<string>('update staff set is_active = true where restaurant_id = $1 returning updated_at', [
      restaurantId,
    ]);
  let previous = await touch();
  await advanceClock(-HOUR_MS);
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
  expect(
    await sql('select topic, revision from pos_data_revisions where restaurant_id = $1', [restaurantId]),
  ).toEqual([{ topic: 'campaigns', revision: 2 }]);
});

test('a change that was given up never ends up over the one that followed it, even when the two meet', async () => {
  const restaurant = await createRestaurant({ only: ['team'] });
  const { registerId } = await openRegister(restaurant);
  const rename = (name: string, header: string, write: string) =>
    restaurant.client
      .rpc('rename_pos_register', { p_register_id: registerId, p_name: name })
      .setHeader(header, write);
  for (let count = 0; count < 20; count++) {
    const write = `${registerId}:${count}`;
    const first = rename('First', 'x-pos-write', write);
    const next = rename('Next', 'x-pos-given-up', write);
    await Promise.all(count % 2 ? [first, next] : [next, first]);
    expect(await restaurant.sql.value('select name from pos_registers where id = $1', [registerId])).toBe(
      'Next',
    );
  }
});
