import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { createRestaurant } from '../../testing/createRestaurant';
import { openRegister } from '../../testing/openRegister';

interface Row {
  id: string;
  updated_at: string;
  [column: string]: unknown;
}

const INPUT = {
  guest_name: 'Ada',
  guest_phone: '',
  guest_email: '',
  party_size: 2,
  date: '2031-01-10',
  time: '19:00',
  duration_minutes: 90,
  status: 'confirmed',
  source: 'internal',
  seating: '',
  occasion: '',
  occasion_type: '',
  allergies: '',
  notes: '',
};

async function setUp() {
  const restaurant = await createRestaurant({ only: ['floor'] });
  const { rpc, sql, restaurantId, seeded } = restaurant;
  const { registerId, staffId } = await openRegister(restaurant);
  async function apply(p_command: object) {
    const params = { p_restaurant_id: restaurantId, p_operation_id: randomUUID(), p_command };
    return (await rpc<{ rows: Row[] }>('apply_pos_reservation_operation', params)).rows[0] as Row;
  }
  return {
    sql,
    restaurantId,
    apply,
    tables: seeded.floor.tableIds,
    book: (input: object, override = false) =>
      apply({ kind: 'save', input: { ...INPUT, ...input }, override }),
    edit: (row: Row, change: object) =>
      apply({ kind: 'save', id: row.id, expected: row.updated_at, input: { ...row, ...change } }),
    seat: ({ id }: Row) => apply({ kind: 'seat', id, registerId, staffId }),
    read: ({ id }: Row) =>
      sql.value<Row>('select to_jsonb(r) from restaurant_reservations r where id = $1', [id]),
    seatedAt: () =>
      sql.value(
        'select array_agg(table_id::text) from table_sessions where restaurant_id = $1 and ended_at is null',
        [restaurantId],
      ),
  };
}

test('a save refuses a stale copy, too few seats, a foreign table and the loser of a race', async () => {
  const { book, edit, tables } = await setUp();
  const booking = await book({ pos_request_id: 'draft' });
  expect((await book({ pos_request_id: 'draft' })).id).toBe(booking.id);
  await edit(booking, { notes: 'First' });
  await expect(edit(booking, { notes: 'Second' })).rejects.toThrow('changed on another device');

  await expect(book({ table_id: tables.T9, party_size: 3 })).rejects.toThrow('enough seats');
  expect(await book({ table_id: tables.T9, party_size: 3 }, true)).toMatchObject({
    room_name: 'Dining room',
  });

  const other = await setUp();
  await expect(book({ table_id: other.tables.T1 })).rejects.toThrow('table no longer exists');
  await expect(other.edit(booking, {})).rejects.toThrow('reservation no longer exists');

  const race = await Promise.allSettled(
    ['19:00', '19:30', '20:00'].map((time) => book({ table_id: tables.T1, time })),
  );
  expect(race.filter(({ status }) => status === 'fulfilled')).toHaveLength(1);
});

test('assignments are made all together or not at all', async () => {
  const { book, apply, read, tables } = await setUp();
  const bookings = [await book({}), await book({ status: 'pending' })] as const;
  const assign = (...tableIds: unknown[]) =>
    apply({
      kind: 'assign',
      assignments: bookings.map(({ id }, index) => ({ reservationId: id, tableId: tableIds[index] })),
    });
  await expect(assign(tables.T1, tables.T1)).rejects.toThrow('already reserved');
  expect(await read(bookings[0])).toMatchObject({ table_id: null });
  await assign(tables.T1, tables.T2);
  expect(await read(bookings[1])).toMatchObject({ table_name: 'T2', status: 'confirmed' });
});

test('a seated booking and its table session follow each other', async () => {
  const { book, edit, seat, read, seatedAt, tables, sql, restaurantId } = await setUp();
  const seated = await seat(await book({ table_id: tables.T1 }));
  const next = await book({ table_id: tables.T1, time: '21:00' });
  await expect(seat(next)).rejects.toThrow('This table already has seated guests.');

  const moved = await edit(seated, { table_id: tables.T2 });
  expect(await seatedAt()).toEqual([tables.T2]);
  expect(await edit(moved, { status: 'confirmed' })).toMatchObject({ status: 'confirmed' });
  expect(await seatedAt()).toBeNull();

  await seat(next);
  const changeSession = (change: string) =>
    sql<Row>(`update table_sessions set ${change} where reservation_id = $1 returning id`, [next.id]);
  const [session] = await changeSession(`table_id = '${tables.T3}'`);
  await sql.insert('orders', [
    { restaurant_id: restaurantId, table_session_id: session?.id, order_number: '1' },
  ]);
  await expect(edit(await read(next), { status: 'voided' })).rejects.toThrow('unpaid tickets');
  await changeSession('ended_at = started_at');
  expect(await read(next)).toMatchObject({ status: 'completed', table_name: 'T3' });
});
