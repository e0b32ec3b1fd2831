import { randomUUID } from 'node:crypto';
import { expect, it } from 'vitest';
import { createRestaurant } from '../../testing/createRestaurant';
import { openRegister } from '../../testing/openRegister';

async function diningRoom() {
  const restaurant = await createRestaurant({ only: ['floor'] });
  const room = { ...restaurant.seeded.floor.rooms[0]!, revision: 1 };
  const call = (name: string) => (changes: object) =>
    restaurant.rpc<number>(name, {
      p_restaurant_id: restaurant.restaurantId,
      p_room: { ...room, ...changes },
    });
  return {
    ...restaurant,
    room,
    save: call('save_restaurant_floor_room'),
    overwrite: call('overwrite_pos_floor_room'),
    seat: (tableId: string, joined: string[] = []) =>
      restaurant.sql(
        'insert into table_sessions (restaurant_id, table_id, joined_table_ids) values ($1, $2, array(select jsonb_array_elements_text($3::text::jsonb)::uuid))',
        [restaurant.restaurantId, tableId, JSON.stringify(joined)],
      ),
  };
}

it('updates tables by id, so that two may swap names and keep their session and QR setting', async () => {
  const { room, overwrite, seat, sql } = await diningRoom();
  const [first, second] = [room.tables[0]!, room.tables[1]!];
  await seat(first.id);
  await sql('update restaurant_tables set qr_ordering_enabled = true where id = $1', [first.id]);

  expect(
    await overwrite({
      tables: [
        { ...first, name: second.name },
        { ...second, name: first.name },
      ],
    }),
  ).toBe(2);
  const stored = await sql(
    `select t.id, t.name, t.qr_ordering_enabled as qr, s.id is not null as seated
     from restaurant_tables t left join table_sessions s on s.table_id = t.id where t.room_id = $1 order by t.name`,
    [room.id],
  );
  expect(stored).toEqual([
    { id: second.id, name: 'T1', qr: false, seated: false },
    { id: first.id, name: 'T2', qr: true, seated: true },
  ]);
});

it('checks the revision on a save but not on an overwrite, which also brings a removed room back', async () => {
  const { room, save, overwrite, sql } = await diningRoom();
  expect(await save({})).toBe(2);
  await expect(save({})).rejects.toThrow('changed on another device');
  expect(await overwrite({})).toBe(3);
  await sql('delete from restaurant_rooms where id = $1', [room.id]);
  expect(await overwrite({ revision: 3 })).toBe(4);
  expect(await save({ id: randomUUID(), revision: 0, tables: [] })).toBe(1);
});

it('writes nothing of a room that it refuses', async () => {
  const { room, overwrite, seat, sql } = await diningRoom();
  const other = (await diningRoom()).room;
  const [first, second] = [room.tables[0]!, room.tables[1]!];
  await seat(first.id, [second.id]);

  await expect(overwrite({ tables: [first] })).rejects.toThrow('Table T2 has guests.');
  await expect(overwrite({ tables: [first, { ...second, name: 't1' }] })).rejects.toThrow('must be unique');
  await expect(overwrite({ tables: [first, { ...second, x: -1 }] })).rejects.toThrow();
  await expect(overwrite({ tables: other.tables })).rejects.toThrow('belongs to another room');
  await expect(overwrite({ id: other.id })).rejects.toThrow('belongs to another location');
  const stored = await sql(
    'select revision, (select count(*)::int from restaurant_tables where room_id = $1) as tables from restaurant_rooms where id = $1',
    [room.id],
  );
  expect(stored).toEqual([{ revision: 1, tables: room.tables.length }]);
});

// Only a database server runs the two at the same time.
it('deletes no table that another till is joining to its own', async () => {
  const restaurant = await diningRoom();
  const { room, overwrite, rpc, sql, restaurantId } = restaurant;
  const register = await openRegister(restaurant);
  const p_table_ids = room.tables.slice(0, 2).map(({ id }) => id);
  const request = { ...register.at, p_staff_id: register.staffId, p_table_ids };
  for (let round = 0; round < 40; round += 1) {
    await Promise.allSettled([
      rpc('join_pos_tables', { ...request, p_request_id: randomUUID() }),
      overwrite({ tables: room.tables.filter(({ id }) => id !== p_table_ids[1]) }),
    ]);
    const lost = await sql(
      `select id from table_sessions where restaurant_id = $1 and ended_at is null
       and not (table_id || joined_table_ids) <@ array(select id from restaurant_tables)`,
      [restaurantId],
    );
    expect(lost).toEqual([]);
    await sql('update table_sessions set ended_at = started_at where restaurant_id = $1', [restaurantId]);
    await overwrite({});
  }
});
