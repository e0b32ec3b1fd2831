/*
 * Links the tables of each group and finds a route for each link round whatever else stands in the
 * room. Every group is handled alone: its tables are put in room order, each after the first is
 * paired with an earlier one, and `link` gives both to `connectionRoute` with a search box and the
 * obstacles.
 */
import { distance, edgesOf, grow, type Point } from '@/lib/geometry';
import { type FloorRoom, type FloorShape, type FloorTable, shapesOf } from '../floorRecords';
import { connectionRoute } from './connectionRoute';
import { clearOf } from './obstacles';
import type { Outline } from './outline';

const ROUTING_MARGIN = 30;

export interface JoinedLink {
  from: FloorTable;
  to: FloorTable;
  /** From centre to centre; empty when there is no way through. */
  route: Point[];
}

export interface JoinedGroup {
  tables: FloorTable[];
  links: JoinedLink[];
}

/** Chains each group in the room's order: every table is linked to the nearest one before it. */
export function routeJoinedGroups(
  room: Pick<FloorRoom, 'tables' | 'shapes'>,
  groups: readonly (readonly string[])[],
  obstacleOf: (element: FloorTable | FloorShape) => Outline,
): JoinedGroup[] {
  const elements = [...room.tables, ...shapesOf(room)];

  function link(from: FloorTable, to: FloorTable): JoinedLink {
    const corners = elements
      .map(obstacleOf)
      .filter(({ polygons }) => polygons.length > 0)
      .flatMap(({ box }) => [
        { x: box.left, y: box.top },
        { x: box.right, y: box.bottom },
      ]);
    // The margin leaves free space outside the outermost obstacle, so a route can pass round it.
    const box = grow(edgesOf([{ x: 0, y: 0 }, ...corners]), ROUTING_MARGIN);
    // Both ends are left out, since a route starts and finishes inside their outlines.
    const others = elements.filter((element) => element !== from && element !== to);
    return { from, to, route: connectionRoute(from, to, box, clearOf(others.map(obstacleOf))) };
  }

  return groups.map((ids) => {
    const tables = room.tables.filter(({ id }) => ids.includes(id));
    const links = tables.slice(1).map((table, index) => {
      // `index` lags by one: for the third table it is 1, and the slice holds the first two. On a
      // tie the earlier table stays.
      const nearest = tables
        .slice(0, index + 1)
        .reduce((best, other) => (distance(other, table) < distance(best, table) ? other : best));
      return link(nearest, table);
    });
    return { tables, links };
  });
}
