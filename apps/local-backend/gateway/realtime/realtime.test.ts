/*
 * Drives the realtime endpoint from outside, against one running backend that the tests share.
 * Rows are written with plain SQL, and what arrives is gathered through the client library or,
 * where frames and close codes matter, through a bare socket. Delivery is asynchronous, so
 * expectations on changes are polled.
 */
import { once } from 'node:events';
import { expect, test } from 'vitest';
import WebSocket from 'ws';
import { DEFAULT_PUBLIC_KEY } from '../../backend';
import { createRestaurant } from '../../testing/createRestaurant';
import { watchTable } from '../../testing/watchTable';
import type { Session } from '../auth/auth';

const restaurant = await createRestaurant({ only: [] });
const { client, sql, restaurantId } = restaurant;
const socketUrl = (key: string) =>
  `${restaurant.url.replace('http', 'ws')}/realtime/v1/websocket?apikey=${key}`;
const addTab = async (columns: object) =>
  (await sql.insert('tabs', [{ restaurant_id: restaurantId, tab_number: 1, ...columns }]))[0]!;

test('tells of inserts, updates and deletes that pass the filter, with rows as a read gives them', async () => {
  const heard = await watchTable(client, 'tabs', 'tab_number=eq.7');
  await addTab({ tab_number: 8 });
  // Longer than a database notification can hold.
  const inserted = await addTab({ tab_number: 7, note: 'x'.repeat(20_000) });
  await sql(`update tabs set status = 'voided' where id = $1`, [inserted.id]);
  // Read before the delete, since afterwards there is no row left to compare the update with.
  const { data: updated } = await client.from('tabs').select().eq('id', inserted.id).single();
  await sql('delete from tabs where id = $1', [inserted.id]);

  await expect
    .poll(() => heard)
    .toMatchObject([
      { eventType: 'INSERT', new: inserted },
      { eventType: 'UPDATE', new: updated },
      { eventType: 'DELETE', old: { id: inserted.id } },
    ]);
});

test('a burst arrives whole and in order, and a write that failed not at all', async () => {
  const heard = await watchTable(client, 'tabs');
  // The added term is 0 unless n equals $2, where it divides by zero. With 500 the statement fails
  // midway and its rows are rolled back; with 0 no n from 1 to 1000 matches and the numbers go in
  // unchanged.
  const burst = `
    insert into tabs (restaurant_id, tab_number) select $1, n + 0 / (n - $2) from generate_series(1, 1000) n`;
  await expect(sql(burst, [restaurantId, 500])).rejects.toThrow('division by zero');
  await sql(burst, [restaurantId, 0]);
  await expect
    .poll(() => heard.map((change) => change.new.tab_number), { timeout: 10_000 })
    .toEqual(Array.from({ length: 1000 }, (_, index) => index + 1));
  // Delivery removes what it takes, so nothing stays behind once the burst has arrived.
  expect(await sql.value('select count(*) from gateway.changes')).toBe(0);
});

// In turn: a table the catalogue lacks, a column the table lacks, and a filter without an
// operator.
test.each([
  ['nowhere', undefined],
  ['tabs', 'nothing=eq.1'],
  ['tabs', 'id=1'],
])('refuses to watch %s with filter %s', async (table, filter) => {
  await expect(watchTable(client, table, filter)).rejects.toThrow();
});

test('a channel ends with its token, a socket with a broken frame, and a wrong key gets no socket', async () => {
  await expect(once(new WebSocket(socketUrl('wrong')), 'open')).rejects.toThrow('401');

  const socket = new WebSocket(socketUrl(DEFAULT_PUBLIC_KEY));
  const events: string[] = [];
  socket.on('message', (frame) => events.push(JSON.parse(String(frame))[3]));
  await once(socket, 'open');
  // Three seconds leave time to join and to hear a change before the token runs out.
  const brief = await restaurant.control<Session>('new-session', {
    accountId: restaurant.ownerId,
    lifeSeconds: 3,
  });
  const config = { postgres_changes: [{ event: '*', schema: 'public', table: 'tabs' }] };
  socket.send(
    JSON.stringify(['1', '1', 'realtime:tabs', 'phx_join', { access_token: brief.access_token, config }]),
  );
  // A channel's expiry is checked when a change is about to be sent to it, so every poll adds a
  // tab to provoke that check.
  const eventsAfterChange = () => addTab({}).then(() => events);
  await expect.poll(eventsAfterChange, { timeout: 10_000, interval: 200 }).toContain('phx_close');
  expect(events).toContain('postgres_changes');

  // Not JSON, so it fails the frame schema and the socket is closed with 1007, the code for
  // invalid payload data.
  socket.send('{');
  expect((await once(socket, 'close'))[0]).toBe(1007);
});
