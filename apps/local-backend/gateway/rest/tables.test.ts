import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { DEFAULT_PUBLIC_KEY } from '../../backend';
import { createRestaurant } from '../../testing/createRestaurant';
import { insertSampleService } from '../../testing/sampleService';

const restaurant = await createRestaurant({ only: [] });
const { client, sql, restaurantId } = restaurant;
const service = await insertSampleService(restaurant);
const AWKWARD = "O'Neil, (Bo)";
await sql.insert(
  'orders',
  [
    { order_number: 'A', daily_order_number: 1, note: AWKWARD, fulfillment_snapshot: { pay_later: true } },
    { order_number: 'B', daily_order_number: 2, note: 'No NUTS', is_test: true },
    { order_number: 'C', daily_order_number: 3, fulfillment_snapshot: { course: 'Mains' } },
  ].map((order) => ({ restaurant_id: restaurantId, ...order })),
);

const orders = () => client.from('orders').select('order_number').neq('id', service.orderId);
const manyIds = Array.from({ length: 2000 }, () => randomUUID());

test.each([
  ['eq', () => orders().eq('note', AWKWARD), 'A'],
  ['a range', () => orders().gt('daily_order_number', 1).lte('daily_order_number', 3), 'BC'],
  ['in, quoted', () => orders().in('note', [AWKWARD, 'No NUTS']), 'AB'],
  ['in, empty', () => orders().in('id', []), ''],
  ['in, very long', () => orders().in('restaurant_id', [...manyIds, restaurantId]), 'ABC'],
  ['is', () => orders().is('is_test', true), 'B'],
  ['not', () => orders().not('note', 'is', null).not('order_number', 'in', '(B)'), 'A'],
  ['or with ilike', () => orders().or('note.ilike.%nuts%,note.ilike."*, (b*"'), 'AB'],
  ['nested logic', () => orders().or('note.is.null,and(is_test.eq.true,daily_order_number.lt.3)'), 'BC'],
  ['containment', () => orders().contains('fulfillment_snapshot', { pay_later: true }), 'A'],
  ['a JSON path', () => orders().eq('fulfillment_snapshot->>course', 'Mains'), 'C'],
  ['order', () => orders().order('is_test').order('note', { ascending: false, nullsFirst: false }), 'ACB'],
  ['a page', () => orders().range(1, 1), 'B'],
  ['SQL as a value', () => orders().eq('note', "' or true; drop table orders; --"), ''],
])('reads with %s', async (_name, read, expected) => {
  const { data, error } = await read().order('order_number');
  expect(error).toBeNull();
  expect(data?.map((row) => row.order_number).join('')).toBe(expected);
});

test('embeds parents as objects and children as lists, two deep and under aliases', async () => {
  const { data } = await client
    .from('table_sessions')
    .select(
      'id, table:restaurant_tables(name, room:restaurant_rooms(name)), orders(order_items(title_snapshot))',
    )
    .single();
  expect(data).toEqual({
    id: service.sessionId,
    table: { name: 'C1', room: { name: 'Cellar' } },
    orders: [{ order_items: [{ title_snapshot: 'Soup' }] }],
  });
});

test('an inner embed drops the rows that lack it, and its own filters count', async () => {
  const withItems = () => client.from('orders').select('id,order_items!inner(id)');
  expect((await withItems()).data).toMatchObject([{ id: service.orderId }]);
  expect((await withItems().eq('order_items.title_snapshot', 'Pie')).data).toEqual([]);
});

test('a single-row read fails unless there is exactly one', async () => {
  expect(await orders().single()).toMatchObject({ status: 406, error: { code: 'PGRST116' } });
  expect(await orders().eq('note', '?').single()).toMatchObject({ status: 406, error: { code: 'PGRST116' } });
  expect(await orders().eq('note', '?').maybeSingle()).toMatchObject({ data: null, error: null });
});

test.each([
  'nowhere',
  'accounts',
  'pg_authid',
  'orders%22%3B--',
  'orders?select=nothing',
  'orders?select=id,(select 1)',
  'orders?select=id"--',
  'orders?select=order_items(id',
  'orders?select=staff_roles(id)',
  'pos_register_days?select=staff(id)',
  `orders?select=${'order_items(orders('.repeat(50)}id${'))'.repeat(50)}`,
  'orders?select=restaurants(orders(restaurants(orders(id))))',
  `orders?select=${'restaurants(id),'.repeat(20)}id`,
  `orders?or=(${Array(100).fill('note.like.*a').join()})`,
  'orders?id=eq.not-a-uuid',
  'orders?id=constructor.1',
  'orders?id=7',
  'orders?id=in.(a',
  'orders?note=is.null or true',
  'orders?note=eq.%00',
  'orders?note->>a=eq.1',
  'orders?placed_at=ilike.x',
  `orders?note=like.${'*x'.repeat(8_000)}`,
  `orders?or=(${Array(9)
    .fill(`note.like.*${'x'.repeat(50)}`)
    .join()})`,
  'orders?1=1;drop table orders=eq.1',
  'orders?or=()',
  'orders?or=(id)',
  'orders?fulfillment_snapshot=cs.{',
  `orders?fulfillment_snapshot=cs.${'['.repeat(3000)}${']'.repeat(3000)}`,
  `orders?fulfillment_snapshot=cs.{"course":${'['.repeat(3000)}${']'.repeat(3000)},"course":"Mains"}`,
  `orders?fulfillment_snapshot=in.("${'['.repeat(30_000)}")`,
  `orders?fulfillment_snapshot${'->a'.repeat(3000)}=is.null`,
  `orders?or=(${Array(66_000).fill('note.eq.a').join()})`,
  'orders?order=fulfillment_snapshot->a&order=id',
  'orders?order=id;drop table orders',
  'orders?order=',
  `orders?order=${Array(100).fill('id').join()}`,
  'orders?limit=-1',
  'orders?offset=1 union select 1',
])('answers malformed read %# with a 4xx in JSON', async (path) => {
  const response = await fetch(`${restaurant.url}/rest/v1/${path}`, {
    headers: { apikey: DEFAULT_PUBLIC_KEY, Authorization: `Bearer ${restaurant.session.access_token}` },
  });
  expect(String(response.status), path.slice(0, 80)).toMatch(/^4/);
  // A syntax error would mean that the input had reached the statement's text.
  expect(await response.json()).toMatchObject({ code: expect.not.stringMatching('42601') });
});
