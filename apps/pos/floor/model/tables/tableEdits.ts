/*
 * Makes changed copies of tables and rooms and leaves the ones passed in as they were. Moving and
 * replacing return a whole room, whereas creating, copying and relabelling return a table that the
 * caller has still to put into the room. Labels come from one search for a free number, and these
 * functions throw when it finds none.
 */
import { clamp } from '@/lib/clamp';
import { along, type Point, snap } from '@/lib/geometry';
import { assetId } from '../assetId';
import {
  type FloorRoom,
  type FloorTable,
  MAX_TABLES,
  MIN_TABLE_SIDE,
  TOO_MANY_TABLES,
} from '../floorRecords';
import { insideWorld, limitedShift, movementLimits } from '../world';
import { allocateSeats } from './seating';
import { DEFAULT_CIRCULAR_SEATING, DEFAULT_SQUARE_SEATING } from './seatingArrangements';
import { labelParts, nextNumber, relabel } from './tableLabels';

export const TABLE_MOVE_STEP = 20;
const NEW_TABLE_LETTER = 'T';
/**
 * Limits for the centre. Both are multiples of the 20-unit step, so a clamped table stays on the
 * grid.
 */
const NEW_TABLE_RANGE = { from: 100, to: 3800 };
const COPY_OFFSET = 60;

export function replaceTable(room: FloorRoom, table: FloorTable): FloorRoom {
  // A table whose id the room lacks is not added. The others remain the same objects.
  return { ...room, tables: room.tables.map((each) => (each.id === table.id ? table : each)) };
}

/** Moves the tables as one group, so that it keeps its form at the world's edge. */
function translateTables(tables: FloorTable[], delta: Point): FloorTable[] {
  // One shift serves the whole group. With tables at x 100 and 3950, a move of 75 snaps to 80 and
  // is then cut to 50, the room left to the second one.
  const shift = limitedShift(delta, TABLE_MOVE_STEP, movementLimits(tables));
  return tables.map((table) => ({ ...table, ...along(table, shift, 1) }));
}

export function moveTables(room: FloorRoom, ids: readonly string[], delta: Point): FloorRoom {
  const group = room.tables.filter(({ id }) => ids.includes(id));
  return translateTables(group, delta).reduce(replaceTable, room);
}

/** The smallest table, near the point, with the first free "T" number. */
export function newTable(room: FloorRoom, shape: FloorTable['shape'], near: Point): FloorTable {
  // Searching from 1 fills gaps: beside T1, T3 and T4 the new table is T2.
  const number = nextNumber(room.tables, NEW_TABLE_LETTER, 1);
  if (number === null) throw new Error('No unused T numbers remain. Rename a table before adding another.');
  const place = (value: number) =>
    clamp(snap(value, TABLE_MOVE_STEP), NEW_TABLE_RANGE.from, NEW_TABLE_RANGE.to);
  // The seat counts given here are a starting value, which `allocateSeats` sets anew from the
  // arrangement and the size.
  return allocateSeats({
    id: assetId(),
    name: `${NEW_TABLE_LETTER}${number}`,
    label_letter: NEW_TABLE_LETTER,
    label_number: number,
    seating_arrangement: shape === 'circle' ? DEFAULT_CIRCULAR_SEATING.id : DEFAULT_SQUARE_SEATING,
    shape,
    x: place(near.x),
    y: place(near.y),
    width: MIN_TABLE_SIDE,
    height: MIN_TABLE_SIDE,
    rotation: 0,
    seats_top: 1,
    seats_right: 1,
    seats_bottom: 1,
    seats_left: 1,
  });
}

export function copyOfTable(room: FloorRoom, table: FloorTable): FloorTable {
  if (room.tables.length >= MAX_TABLES) throw new Error(TOO_MANY_TABLES);
  const { prefix, number } = labelParts(table);
  // Starts one above the original and wraps round, so B99 may be copied as B1. A name without
  // digits counts as 0, which makes the first copy of Patio Patio1.
  const free = nextNumber(room.tables, prefix, number + 1);
  if (free === null) throw new Error('All numbers for this letter are in use. Choose another letter.');
  const centre = insideWorld({ x: table.x + COPY_OFFSET, y: table.y + COPY_OFFSET });
  return relabel({ ...table, ...centre, id: assetId() }, prefix, free);
}

/** The table under the label asked for or, where another table has it, the next free number. */
export function withFreeLabel(
  room: FloorRoom,
  table: FloorTable,
  letter: string,
  number: number,
): FloorTable {
  // The table's own name must not count as taken, or asking for the label it already has would
  // renumber it.
  const others = room.tables.filter(({ id }) => id !== table.id);
  const free = nextNumber(others, letter, number);
  if (free === null) throw new Error('No unused table numbers remain for this label.');
  return relabel(table, letter, free);
}
