/*
 * Checks the geometry and the edits of shapes with small figures whose results can be worked out
 * by hand. The first group covers the path text, the radius handle and snapping while drawing; the
 * second runs cuts, insertions and joins on rooms built from fixtures. Computed coordinates are
 * rounded or compared with a tolerance, because the trigonometry leaves tiny remainders.
 */
import { describe, expect, it } from 'vitest';
import { fullRoom, pointOf, roomOf, shapeOf, squareOf, type Xy, xyOf } from '../../testing/floorFixtures';
import { parseRoom } from '../floorRecords';
import { cutPoints, insertPoint, joinPoints } from './shapeEdits';
import { snapDrawingPoint } from './shapeMoves';
import { cornerRadiusHandle, shapePath } from './shapePath';

/**
 * Matches decimals, with an exponent such as 1.2e-15 too, and leaves whole numbers alone.
 */
const rounded = (text: string) =>
  text.replace(/-?\d+\.\d+(e-\d+)?/g, (number) => String(Math.round(Number(number))));
const line = (...xs: number[]) => shapeOf(xs.map((x) => [x, 0]));

describe('outlines', () => {
  it('rounds inner corners, by at most half an edge, and leaves ends and straights sharp', () => {
    const wall = shapeOf(
      [
        [0, 0],
        [100, 0],
        [180, 0],
        [180, 200],
      ],
      { cornerRadii: [20, 20, 500, 20] },
    );
    // The corner at 180, 0 has edges of 80 and 200, so it may use 40 of each. At a right angle the
    // radius equals that length, which brings 500 down to 40.
    expect(rounded(shapePath(wall))).toBe('M 0 0 L 100 0 L 140 0 A 40 40 0 0 1 180 40 L 180 200');
    expect(shapePath(squareOf(0, 0, 180, { cornerRadii: [30, 30, 30, 30] }))).toMatch(
      /^M( [^A]+A){4}[^A]+Z$/,
    );
  });

  it('puts the radius knob outside the stroke', () => {
    const handle = cornerRadiusHandle(squareOf(100, 100, 180, { thickness: 10 }), 0, 1)!;
    // Half of a 180 edge allows a radius of 90. The arc's radius is 0 + 5 + 14 = 19, which puts
    // the knob 19 / √2 = 13.435 left of the corner at 100.
    expect([handle.maxRadius, handle.radiusPerUnit, handle.center.x]).toEqual(
      [90, 2.414, 86.565].map((value) => expect.closeTo(value)),
    );
    expect(rounded(handle.path)).toBe('M 81 100 A 19 19 0 0 1 100 81');
    expect(cornerRadiusHandle(line(0, 40, 80), 0, 1)).toBeNull();
  });

  // Each row holds the tap, the previous point and the result. In the second, the tap snaps to
  // 200, 200; its rise of 40 is within a quarter of 200, so it is levelled to 160. In the third, a
  // rise of 80 is too steep for that.
  it.each<[Xy, Xy | undefined, Xy]>([
    [[-30, 4030], undefined, [0, 4000]],
    [
      [219, 205],
      [0, 160],
      [200, 160],
    ],
    [
      [1200, 1080],
      [1000, 1000],
      [1200, 1080],
    ],
    [
      [1080, 1400],
      [1005, 1000],
      [1005, 1400],
    ],
  ])('snaps %j after %j to %j', (tap, last, snapped) => {
    expect(snapDrawingPoint(pointOf(tap), last && pointOf(last))).toEqual(pointOf(snapped));
  });
});

describe('edits', () => {
  it('cuts an outline open at a point, keeping its closing edge and inner radii', () => {
    const square = squareOf(0, 0, 40, { cornerRadii: [1, 2, 3, 4], filled: true });
    // `parseRoom` also proves that the piece still meets the schema, which refuses a filled open
    // shape.
    const [piece] = parseRoom(cutPoints(roomOf([], [square]), square.id, [1])).shapes!;
    expect(piece).toMatchObject({ id: square.id, closed: false, filled: false, cornerRadii: [0, 4, 0] });
    expect(xyOf(piece!.points)).toEqual([
      [40, 40],
      [0, 40],
      [0, 0],
    ]);
  });

  it('cuts a line into named pieces, drops lone points and minds the limit', () => {
    const wall = line(0, 1, 2, 3, 4, 5, 6);
    // Cuts at 2 and 5 leave the points 0 and 1, 3 and 4, and a lone 6, which is dropped.
    const pieces = cutPoints(roomOf([], [wall]), wall.id, [2, 5]).shapes!;
    expect(pieces.map(({ name, points }) => [name, points.length])).toEqual([
      ['Wall', 2],
      ['Wall · 2', 2],
    ]);
    // The line takes the place of the first shape, so the count stays the same until the cut adds
    // a piece.
    const crowded = roomOf([], [wall, ...fullRoom().shapes!.slice(1)]);
    expect(() => cutPoints(crowded, wall.id, [3])).toThrow('This cut would exceed 200 shapes.');
  });

  it('inserts on the nearest edge, the closing one included, or beyond an end', () => {
    expect(insertPoint(squareOf(0, 0, 80), { x: 0, y: 40 }).points.at(-1)).toEqual({ x: 0, y: 40 });
    // The tap at 4 is snapped to 0 in steps of 10 and goes in front, as index 0 is the line's
    // start.
    expect(xyOf(insertPoint(line(40, 80), { x: 4, y: 0 }, 0).points)).toEqual([
      [0, 0],
      [40, 0],
      [80, 0],
    ]);
    expect(() => insertPoint(line(...Array(100).keys()), { x: 0, y: 0 })).toThrow('up to 100 points');
  });

  it.each([
    [0, line(9, 8), 0, [3, 2, 1, 9, 8]],
    [0, line(1, 8), 0, [3, 2, 1, 8]],
    [2, line(9, 8), 1, [1, 2, 3, 8, 9]],
    [1, line(9, 8), 0, 'Join separate shapes using their endpoints.'],
    [0, line(...Array(98).keys()), 0, 'A joined shape can contain up to 100 points.'],
  ])('joins point %i of a line to another line', (index, other, otherIndex, expected) => {
    const own = line(1, 2, 3);
    // A function, so that `toThrow` can call it and catch the error.
    const join = () => joinPoints(roomOf([], [other, own]), own.id, index, other.id, otherIndex).shapes!;
    if (typeof expected === 'string') expect(join).toThrow(expected);
    else expect(join().map(({ id, points }) => [id, points.map(({ x }) => x)])).toEqual([[own.id, expected]]);
  });
});
