/*
 * Checks outlines and connector routes against coordinates worked out by hand. Skia paths are
 * probed by their bounds or by asking whether single points lie inside. Routes are built from
 * fixture tables and shapes, with obstacleOf supplying the same contours that the canvas code
 * derives.
 */
import { describe, expect, it } from 'vitest';
import { along, minus, ORIGIN, type Point } from '@/lib/geometry';
import { connectionRoute } from '../../model/connectors/connectionRoute';
import { routeJoinedGroups } from '../../model/connectors/joinedLinks';
import { clearOf } from '../../model/connectors/obstacles';
import { outlineContains } from '../../model/connectors/outline';
import { trimConnectionToOutlines } from '../../model/connectors/trimConnection';
import type { FloorShape, FloorTable } from '../../model/floorRecords';
import { pointOf, shapeOf, squareOf, tableOf, type Xy, xyOf } from '../../testing/floorFixtures';
import {
  chairPath,
  nearestPathPoint,
  selectionContour,
  shapeSilhouette,
  tableSilhouette,
} from './canvasGeometry';
import { obstacleOf, tableOutline } from './elementOutlines';
import { gridShader } from './gridShader';

describe('outlines', () => {
  it('sets each chair 5 units from the table, its round back outwards', () => {
    const chairs = chairPath(tableOf('T1', { width: 120, seats_top: 2 }));
    const covered = (...points: Xy[]) => points.map(([x, y]) => chairs.contains(x, y));
    expect(covered([-44, -36], [30, -64], [66, 0], [94, 0])).toEqual([true, true, true, true]);
    // In turn: the gap between table and chair, the corner that the round back cuts off, the space
    // between the two top chairs, and a point just past the right chair.
    expect(covered([-30, -34], [-44, -64], [0, -50], [96, 0])).toEqual([false, false, false, false]);
  });

  it.each([
    [2, 70],
    [0.5, 85],
  ])('at zoom %f keeps the contour ten screen points out', (zoom, reach) => {
    // The table with its chairs reaches 65 units from its centre. Ten screen points are 5 units at
    // zoom 2 and 20 at zoom 0.5, which gives 70 and 85.
    const { x, width } = selectionContour(tableSilhouette(tableOf('T1')), zoom).computeTightBounds();
    expect([x, width]).toEqual([expect.closeTo(-reach, 0), expect.closeTo(2 * reach, 0)]);
  });

  it('gives a shape square or round ends, and an inside only when filled', () => {
    const wall = shapeOf([
      [100, 100],
      [200, 100],
    ]);
    // The point lies 4 units before the wall's start. A butt end stops at 100, while a round one
    // goes on by half the thickness.
    expect([wall, { ...wall, rounded: true }].map((each) => shapeSilhouette(each).contains(96, 100))).toEqual(
      [false, true],
    );
    expect(
      [false, true].map((filled) => shapeSilhouette(squareOf(0, 0, 99, { filled })).contains(50, 50)),
    ).toEqual([false, true]);
  });

  it('finds the nearest point of a rounded corner', () => {
    const nearest = nearestPathPoint(squareOf(100, 100, 400, { cornerRadii: [100, 0, 0, 0] }), {
      x: 100,
      y: 100,
    });
    // The corner's arc has its centre at 200, 200 and radius 100, so the nearest point is 200 -
    // 100 / √2 ≈ 129.3 on both axes. A precision of -0.5 allows about 1.6 units either way.
    expect(nearest).toEqual({ x: expect.closeTo(129.3, -0.5), y: expect.closeTo(129.3, -0.5) });
  });

  it('compiles the dot grid', () => expect(gridShader).not.toBeNull());
});

describe('connectors', () => {
  const [a, b, c] = [300, 500, 700].map((x, index) => tableOf(`T${index}`, { x })) as [
    FloorTable,
    FloorTable,
    FloorTable,
  ];
  const linksOf = (tables: FloorTable[], shapes: FloorShape[], joined: FloorTable[]) =>
    routeJoinedGroups({ tables, shapes }, [joined.map(({ id }) => id)], obstacleOf)[0]!.links;

  it.each<[Xy, Xy[]]>([
    [
      [12, 12],
      [
        [0, 0],
        [12, 0],
        [12, 12],
      ],
    ],
    [
      [18, 12],
      [
        [0, 0],
        [12, 0],
        [12, 6],
        [18, 6],
        [18, 12],
      ],
    ],
  ])('always takes the same one of equal ways to %j', (end, route) => {
    // With no obstacles many routes tie for the shortest length, 24 and 30 units here. The second
    // expected route has three bends where one would do, so the choice among them does not go by
    // fewest turns.
    const box = { left: -30, top: -30, right: 300, bottom: 300 };
    expect(xyOf(connectionRoute(ORIGIN, pointOf(end), box, clearOf([])))).toEqual(route);
  });

  it('runs straight from contour to contour where nothing is in the way', () => {
    const inside = (table: FloorTable) => (point: Point) => outlineContains(tableOutline(table, 1), point);
    const trimmed = trimConnectionToOutlines(linksOf([a, c], [], [a, c])[0]!.route, inside(a), inside(c));
    // At zoom 1 the contour lies 65 + 10 = 75 units from each centre: 300 + 75 and 700 - 75.
    expect(trimmed.map(({ x }) => Math.round(x))).toEqual([375, 625]);
  });

  it('goes round a table and a wall, in level and upright segments', () => {
    const wall = shapeOf([
      [600, 300],
      [600, 700],
    ]);
    const { route } = linksOf([a, b, c], [wall], [a, c])[0]!;
    // Connectors keep 10 / 1.25 = 8 units away. Zoom 1.3 tests about 7.7, so a route that runs
    // right along its berth does not count as touching.
    const berths = [
      selectionContour(tableSilhouette(b), 1.3),
      selectionContour(shapeSilhouette(wall), 1.3),
    ] as const;
    expect([route[0], route.at(-1)]).toEqual([pointOf([300, 500]), pointOf([700, 500])]);
    route.slice(1).forEach((to, index) => {
      const from = route[index]!;
      expect(from.x === to.x || from.y === to.y).toBe(true);
      for (let share = 0; share <= 1; share += 0.01) {
        // A table's silhouette is around the origin, so b's position is taken off first; a shape's
        // is already in world coordinates.
        const { x, y } = along(from, minus(to, from), share);
        expect(berths[0].contains(x - b.x, y - b.y) || berths[1].contains(x, y)).toBe(false);
      }
    });
  });

  it('has no route out of a closed wall, but one inside it', () => {
    // The square spans 600 to 800 by 400 to 600 and encloses c alone. The link is still there,
    // with an empty route. The larger square below holds both tables, so two points are enough.
    expect(linksOf([a, c], [squareOf(600, 400, 200)], [a, c])[0]!.route).toEqual([]);
    expect(linksOf([a, c], [squareOf(100, 100, 900)], [a, c])[0]!.route).toHaveLength(2);
  });

  it("links each table to the nearest one before it, in the room's order", () => {
    // The room's order is a, c, b, whatever the order of the joined ids. Table b is 200 units from
    // both a and c, and the tie goes to a, the earlier one.
    const links = linksOf([a, c, b], [], [b, a, c]);
    expect(links.map(({ from, to }) => [from, to])).toEqual([
      [a, c],
      [a, b],
    ]);
  });
});
