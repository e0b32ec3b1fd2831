import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { createRestaurant } from '../../testing/createRestaurant';
import { openRegister } from '../../testing/openRegister';
import { sampleLine, saveLines } from '../../testing/sampleTab';
import { seatTable } from '../../testing/seatedTables';

interface Row {
  id: string;
  updated_at: string;
  [column: string]: unknown;
}

const TODAY = '2031-01-03';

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

async function setUp(...alsoSeeded: string[]) {
  const restaurant = await createRestaurant({ only: ['floor', ...alsoSeeded], now: `${TODAY}T12:30:00Z` });
  const { rpc, sql, restaurantId, seeded } = restaurant;
  const register = await openRegister(restaurant);
  const { registerId, staffId } = register;
  async function apply(p_command: object) {
    const params = { p_restaurant_id: restaurantId, p_operation_id: randomUUID(), p_command };
    return (await rpc<{ rows: Row[] }>('apply_pos_reservation_operation', params)).rows[0] as Row;
  }
  return {
    ...restaurant,
    register,
    apply,
    walkIn: (table: string) => seatTable(restaurant, register, table),
    /** The session of a booking that has been seated, with one unpaid ticket. */
    async order({ id }: Row, lines = [sampleLine('Soup', 650)]) {
      const p_session_id = await sql.value('select id from table_sessions where reservation_id = $1', [id]);
      const at = { p_restaurant_id: restaurantId, p_session_id };
      const request = { ...register.at, ...at, p_staff_id: staffId, p_request_id: randomUUID() };
      const tab = await rpc<Row>('open_pos_session_ticket', request);
      await saveLines(restaurant, { id: tab.id, staffId }, lines);
      return { at, payment: { p_tab_id: tab.id, p_staff_id: staffId, p_is_test: false } };
    },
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

  // More have come than had booked, and take their chair along.
  await sql('update table_sessions set guest_count = 5 where reservation_id = $1', [seated.id]);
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
  // A tablet that was offline reports the arrival late.
  expect(await seat(next)).toMatchObject({ status: 'completed', table_name: 'T3' });
  // Confirming it is no longer on offer.
  await expect(seat(await book({ status: 'cancelled' }))).rejects.toThrow('are a walk-in');
});

test.each([
  { guests: 'next week’s', when: {}, other: '12:00', isSeated: false },
  { guests: 'early', when: { date: TODAY }, other: '13:30', isSeated: false },
  { guests: 'early', when: { date: TODAY }, other: '14:00', isSeated: true },
  { guests: 'late', when: { date: TODAY, time: '11:15' }, other: '12:45', isSeated: true },
  { guests: 'yesterday’s', when: { date: '2031-01-02' }, other: '21:00', isSeated: false },
])(
  'at 12:30, $guests guests may sit at a table booked for $other: $isSeated',
  async ({ when, other, isSeated }) => {
    const { book, seat, tables } = await setUp();
    await book({ table_id: tables.T1, date: TODAY, time: other });
    const seating = seat(await book({ table_id: tables.T1, ...when }));
    if (isSeated) expect(await seating).toMatchObject({ status: 'seated' });
    else await expect(seating).rejects.toThrow(/conflicting reservation|is over/);
  },
);

test('early guests may move to a table that is booked for later, but then their arrival cannot be undone', async () => {
  const { book, seat, edit, read, rpc, sql, restaurantId, tables } = await setUp();
  const later = { date: TODAY, time: '15:30' };
  const early = await seat(await book({ ...later, table_id: tables.T1 }));
  await book({ ...later, table_id: tables.T2 });
  const p_session_id = await sql.value('select id from table_sessions where reservation_id = $1', [early.id]);
  const move = { p_restaurant_id: restaurantId, p_session_id, p_table_id: tables.T2 };
  await rpc('move_pos_table_session', move);
  await expect(edit(await read(early), { status: 'confirmed' })).rejects.toThrow('already reserved');
});

test('a booking gets no table whose guests will still be there', async () => {
  const { book, walkIn } = await setUp();
  const tableAt = async (time: string) => (await book({ date: TODAY, time, auto_assign: true })).table_name;
  const smallest = (await tableAt('21:00')) as string;
  await walkIn(smallest);
  expect(await tableAt('12:45')).not.toBe(smallest);
  expect(await tableAt('18:00')).toBe(smallest);
});

test('booked parties that join stay seated until they have paid, each on their own guest’s profile', async () => {
  const { book, seat, edit, read, order, seatedAt, tables, register, rpc, api, restaurantId } = await setUp();
  const arrive = async (table: string, guest_phone: string) =>
    seat(await book({ table_id: tables[table], date: TODAY, time: '12:30', guest_phone }));
  const parties = [await arrive('T4', '+447400123401'), await arrive('T5', '+447400123402')] as const;
  const bills = [await order(parties[0]), await order(parties[1])] as const;
  const request = { ...register.at, p_staff_id: register.staffId, p_request_id: randomUUID() };
  await rpc('join_pos_tables', { ...request, p_table_ids: [tables.T4, tables.T5] });
  const places = async () =>
    (await Promise.all(parties.map(read))).map(({ status, table_name }) => `${status} ${table_name}`);
  await edit(await read(parties[1]), { notes: 'Birthday' });
  expect(await places()).toEqual(['seated T4', 'seated T5']);
  await expect(book({ table_id: tables.T5, date: TODAY, time: '13:00' })).rejects.toThrow('already reserved');

  await rpc('separate_pos_tables', { ...bills[0].at, p_table_id: tables.T5 });
  expect(await places()).toEqual(['seated T5', 'seated T5']);
  for (const { payment } of bills) await rpc('complete_pos_external_card_payment', payment);
  expect(await places()).toEqual(['completed T5', 'completed T5']);
  expect(await seatedAt()).toBeNull();
  for (const { customer_id } of parties) {
    const profile = await api(`/api/pos/customers?restaurant=${restaurantId}&customer=${customer_id}`);
    expect(profile).toMatchObject({ customer: { totalSpent: 650, orderCount: 1 } });
  }
});

test('guests who come a little early find their table free, though nobody has marked those before them as a no-show', async () => {
  const { book, seat, tables, advanceClock } = await setUp();
  const bookAt = (time: string) => book({ table_id: tables.T3, date: TODAY, time });
  const [missing, next] = [await bookAt('11:45'), await bookAt('13:15')];
  await expect(seat(next)).rejects.toThrow('conflicting reservation');
  await advanceClock(20 * 60_000);
  expect(await seat(next)).toMatchObject({ status: 'seated', table_name: 'T3' });
  await expect(seat(missing)).rejects.toThrow('already has seated guests');
});

test('a large party sits down at the tables that were joined for it, but at nobody else’s', async () => {
  const { book, seat, order, tables, register, rpc, sql, restaurantId } = await setUp();
  const bookAt = (table: string, party_size: number) =>
    book({ table_id: tables[table], date: TODAY, time: '13:00', party_size }, true);
  const [party, smaller] = [await bookAt('T5', 9), await bookAt('T4', 2)];
  const request = { ...register.at, p_staff_id: register.staffId, p_request_id: randomUUID() };
  const joined = await rpc<Row>('join_pos_tables', { ...request, p_table_ids: [tables.T4, tables.T5] });
  await seat(party);
  await order(party);
  expect(
    await sql('select id, guest_count, display_name from table_sessions where restaurant_id = $1', [
      restaurantId,
    ]),
  ).toEqual([{ id: joined.id, guest_count: 9, display_name: 'T4/T5' }]);
  await expect(seat(smaller)).rejects.toThrow('already has seated guests');
});

test('guests who have called for staff sit down at the table that they booked, as at one of two that were joined', async () => {
  const { book, seat, tables, register, rpc, control, restaurantId, seatedAt } = await setUp();
  const bookAt = (table: string) => book({ table_id: tables[table], date: TODAY, time: '13:00' });
  const [caller, smaller] = [await bookAt('T3'), await bookAt('T4')];
  await control('call-staff', { table: 'T3' });
  const request = { ...register.at, p_staff_id: register.staffId, p_request_id: randomUUID() };
  const { id } = await rpc<Row>('join_pos_tables', { ...request, p_table_ids: [tables.T4, tables.T5] });
  const kept = { p_session_id: id, p_table_id: tables.T4 };
  await rpc('separate_pos_tables', { p_restaurant_id: restaurantId, ...kept });
  for (const guests of [caller, smaller]) expect(await seat(guests)).toMatchObject({ status: 'seated' });
  expect(await seatedAt()).toHaveLength(2);
});

test('guests who order by QR before they are greeted are those who booked the table, until staff undo that', async () => {
  const { book, seat, edit, tables, advanceClock, control, sql, restaurantId } = await setUp('menu');
  const guests = { date: TODAY, time: '13:15', guest_phone: '+447700900200' };
  const booked = await book({ ...guests, table_id: tables.T5 });
  await advanceClock(20 * 60_000);
  await control('order-by-qr', { table: 'T5', paid: true });

  const sessionAtT5 = () =>
    sql('select reservation_id, ended_at from table_sessions where restaurant_id = $1 and table_id = $2', [
      restaurantId,
      tables.T5,
    ]);
  const seated = await seat(booked);
  expect(await sessionAtT5()).toEqual([{ reservation_id: booked.id, ended_at: null }]);
  const payer = `select customer_id from orders where table_session_id = (select id from table_sessions where reservation_id = $1)`;
  expect(await sql.value(payer, [booked.id])).toBe(seated.customer_id ?? 'nobody');
  const undone = await edit(seated, { status: 'confirmed' });
  expect(await sessionAtT5()).toEqual([{ reservation_id: null, ended_at: null }]);
  await edit(await seat(undone), { status: 'completed' });
  expect(await sessionAtT5()).toEqual([{ reservation_id: booked.id, ended_at: expect.anything() }]);
});

test('guests have a table though their experience is switched off', async () => {
  const { book, seeded, sql } = await setUp('reservations');
  const experience_id = seeded.reservations.experienceIds['All-day dining'];
  await sql('update reservation_experiences set active = false where id = $1', [experience_id]);
  const guests = { experience_id, room_id: seeded.floor.rooms[0]?.id, auto_assign: true };
  expect((await book(guests)).table_id).toEqual(expect.any(String));
});
