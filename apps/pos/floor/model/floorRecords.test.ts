/*
 * Checks what `parseRoom` refuses and what it tidies. Each refusal starts from valid records and
 * breaks one rule, matched by part of the error message; the last test compares a parsed room with
 * its expected form.
 */
import { expect, it } from 'vitest';
import { fullRoom, roomOf, shapeOf, squareOf, tableOf } from '../testing/floorFixtures';
import { parseRoom } from './floorRecords';

const table = tableOf('T1');
/**
 * Two points make a valid open line, but not a closed or filled one. The fraction is allowed here,
 * though not in a table's x.
 */
const wall = shapeOf([
  [0, 0],
  [100.5, 0],
]);
/**
 * Holds exactly 200 tables and 200 shapes, so one more of either is too many.
 */
const full = fullRoom();
const NO_SEATS = { seats_top: 0, seats_right: 0, seats_bottom: 0, seats_left: 0 };

it.each([
  ['A table needs at least one seat.', roomOf([{ ...table, ...NO_SEATS }])],
  ['Table names must be unique within a room.', roomOf([table, tableOf(' t1 ')])],
  ['Duplicate table IDs.', roomOf([table, { ...table, name: 'T2' }])],
  ['Duplicate shape IDs.', roomOf([], [wall, wall])],
  ['Each corner needs a radius value.', roomOf([], [squareOf(0, 0, 40, { cornerRadii: [1, 2, 3] })])],
  ['Filled shapes need a closed outline', roomOf([], [{ ...wall, closed: true }])],
  ['Filled shapes need a closed outline', roomOf([], [{ ...wall, filled: true }])],
  ['A room can contain up to 200 tables.', { ...full, tables: [...full.tables, table] }],
  ['A room can contain up to 200 shapes.', { ...full, shapes: [...full.shapes!, wall] }],
  ['expected int', roomOf([{ ...table, x: 100.5 }])],
  ['expected number', { ...roomOf(), viewport_x: null }],
])('refuses a room with "%s"', (message, room) => {
  expect(() => parseRoom(room)).toThrow(message);
});

it('trims names, forgets colours and unknown columns, and leaves absent fields absent', () => {
  const room = roomOf([table], [wall]);
  const stored = {
    ...room,
    tables: [{ ...table, name: ' T1 ', qr_ordering_enabled: true }],
    shapes: [{ ...wall, color: '#aBc123' }],
  };
  // The strict comparison also fails on a key that is present but undefined.
  expect(parseRoom(stored)).toStrictEqual(room);
});
