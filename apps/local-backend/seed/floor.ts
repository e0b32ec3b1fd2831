import { randomUUID } from 'node:crypto';
import type { SeedContext } from './context';
import { floorLayouts } from './floorLayouts';

/** Shows the whole room on a 1280 by 800 tablet, beside the open table drawer. */
const DEFAULT_VIEW = { viewport_x: -520, viewport_y: -526, viewport_scale: 0.8 };

const withId = <Row>(row: Row) => ({ id: randomUUID(), ...row });

/** Answers the rooms, each with its tables and shapes, and every table's id by its name. */
export async function seedFloor({ sql, restaurantId }: SeedContext) {
  const rooms = floorLayouts.map(({ name, tables, shapes }) =>
    withId({ name, ...DEFAULT_VIEW, tables: tables.map(withId), shapes: shapes.map(withId) }),
  );
  for (const room of rooms) {
    await sql.call('private.write_floor_room', {
      p_restaurant_id: restaurantId,
      p_room: room,
      p_overwrite: false,
    });
  }
  const tableIds = Object.fromEntries(
    rooms.flatMap(({ tables }) => tables.map(({ name, id }) => [name, id])),
  );
  return { rooms, tableIds };
}
