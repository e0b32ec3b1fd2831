/*
 * Makes rooms, tables and shapes for tests from defaults that a test can override field by field.
 * The makers build on each other: number pairs become points, points become shapes, and tables and
 * shapes go into a room. Ids are made in the call, so a test reads them from the returned record.
 */
import { assetId } from '../model/assetId';
import type { FloorRoom, FloorShape, FloorTable } from '../model/floorRecords';
import { allocateSeats } from '../model/tables/seating';

export type Xy = [x: number, y: number];

export const pointOf = ([x, y]: Xy) => ({ x, y });
export const xyOf = (points: { x: number; y: number }[]) => points.map(({ x, y }) => [x, y]);

/** 60 by 60 at (500, 500) with a seat on each side, unless the fields say otherwise. */
export function tableOf(name: string, fields: Partial<FloorTable> = {}): FloorTable {
  // One seat a side whatever the size, since `allocateSeats` is not called here. A test that
  // changes the width or shape and needs matching seats calls it on the result.
  const seats = { seats_top: 1, seats_right: 1, seats_bottom: 1, seats_left: 1 };
  return {
    id: assetId(),
    name,
    shape: 'rectangle',
    x: 500,
    y: 500,
    width: 60,
    height: 60,
    rotation: 0,
    ...seats,
    ...fields,
  };
}

export function shapeOf(points: Xy[], fields: Partial<FloorShape> = {}): FloorShape {
  // `fields` is spread last, so it can replace the look, the name and even the points.
  const look = { thickness: 12, closed: false, filled: false, rounded: false, color: 'auto' };
  return { id: assetId(), name: 'Wall', points: points.map(pointOf), ...look, ...fields };
}

/** A closed square, clockwise from its top left corner. */
export function squareOf(
  left: number,
  top: number,
  side: number,
  fields: Partial<FloorShape> = {},
): FloorShape {
  const [right, bottom] = [left + side, top + side];
  return shapeOf(
    [
      [left, top],
      [right, top],
      [right, bottom],
      [left, bottom],
    ],
    { closed: true, ...fields },
  );
}

export function roomOf(tables: FloorTable[] = [], shapes: FloorShape[] = []): FloorRoom {
  return { id: assetId(), name: 'Hall', revision: 1, tables, shapes };
}

/** As full as a room can be: 200 tables of several kinds on a grid, with a screen beside each. */
export function fullRoom(): FloorRoom {
  // Fifteen to a row. The last table, index 199, is in row 13 and column 4, at (1200, 3800), and
  // no table lies beyond 3800 either way.
  const places = Array.from({ length: 200 }, (_, index) => ({
    x: 160 + (index % 15) * 260,
    y: 160 + Math.floor(index / 15) * 280,
  }));
  // Remainders of 3, 4 and 5 vary the width, shape and turn independently, so a combination
  // returns after 60 tables. The number rises after each A, B and C, which keeps names unique:
  // index 199 is B67.
  const tables = places.map((place, index) =>
    allocateSeats(
      tableOf(`${'ABC'[index % 3]}${Math.floor(index / 3) + 1}`, {
        ...place,
        shape: index % 4 === 3 ? 'circle' : 'rectangle',
        width: index % 3 === 2 ? 120 : 60,
        rotation: (index % 5) * 15,
      }),
    ),
  );
  // An open line of three points, rounded at its middle corner alone.
  const screens = places.map(({ x, y }) =>
    shapeOf(
      [
        [x - 20, y + 130],
        [x + 120, y + 130],
        [x + 120, y + 40],
      ],
      { cornerRadii: [0, 30, 0] },
    ),
  );
  return roomOf(tables, screens);
}
