/*
 * Checks the table rules from end to end: how an arrangement and a size become seats and chairs,
 * how edits number and place tables, and how bookings become timeline frames. Fixture tables go
 * through the real functions, so most expected numbers follow from a table of 60 by 60 centred on
 * (500, 500).
 */
import { describe, expect, it } from 'vitest';
import { type TableBooking, tableFrames } from '@/reservations/model/bookingFrames';
import { roomOf, tableOf, xyOf } from '../../testing/floorFixtures';
import type { FloorTable } from '../floorRecords';
import { guestSeats } from './guestSeats';
import { allocateSeats, seatingId } from './seating';
import { seatingIcons } from './seatingIcons';
import { copyOfTable, moveTables, newTable, withFreeLabel } from './tableEdits';
import { frameAt } from './tableFrames';

/**
 * Clockwise from the top, the order in which the expected arrays are written.
 */
const seatsOf = (table: FloorTable) => [
  table.seats_top,
  table.seats_right,
  table.seats_bottom,
  table.seats_left,
];
const named = (...names: string[]) => roomOf(names.map((name) => tableOf(name)));
/**
 * Numbers 1 to 99 leave the search nothing free, wherever it starts.
 */
const allOf = (letter: string) => named(...Array.from({ length: 99 }, (_, index) => `${letter}${index + 1}`));

describe('seats', () => {
  // A side of 120 takes two seats where one of 90 takes one. Round the wide circle the sides share
  // six seats as 1, 2, 1 and 2.
  it.each([
    ['rectangle', 'square-2-opposite-tb', 120, [2, 0, 2, 0]],
    ['rectangle', 'square-3-sides', 90, [0, 1, 1, 1]],
    ['circle', 'round-4', 120, [1, 2, 1, 2]],
    ['circle', 'round-half-top', 60, [1, 1, 0, 0]],
    ['circle', 'round-quarter-top-right', 60, [0, 1, 0, 0]],
    ['circle', 'round-three-quarter-open-top-right', 60, [1, 0, 1, 1]],
  ] as const)('a %s with %s, %i wide', (shape, seating_arrangement, width, seats) => {
    const table = allocateSeats(tableOf('T1', { shape, seating_arrangement, width }));
    expect(seatsOf(table)).toEqual(seats);
    // The rows set the width alone, so a circle has to take its height from it, while a rectangle
    // keeps the fixture's 60.
    expect(table.height).toBe(shape === 'circle' ? width : 60);
    expect(seatingIcons.has(table.seating_arrangement!)).toBe(true);
  });

  // The first row gives a rectangle a circular arrangement, which cannot apply, so the seats left
  // at the top and left decide. The circles name no arrangement at all, and theirs is also worked
  // out from their seats.
  it.each<[Partial<FloorTable>, string]>([
    [{ seating_arrangement: 'round-2', seats_right: 0, seats_bottom: 0 }, 'square-2-adjacent-tl'],
    [{ shape: 'circle', width: 120, seats_top: 4 }, 'round-4'],
    [{ shape: 'circle', seats_right: 0, seats_bottom: 0, seats_left: 0 }, 'round-2'],
  ])('reads the arrangement of %o from its seats', (fields, id) => {
    expect(seatingId(tableOf('T1', fields))).toBe(id);
  });

  it('numbers guests clockwise from the top left chair', () => {
    // Offsets from the centre, rounded because a turned table puts its chairs at fractions of a
    // unit.
    const chairs = (fields: Partial<FloorTable>) =>
      xyOf(guestSeats(allocateSeats(tableOf('T1', fields)))).map((xy) =>
        xy.map((value) => Math.round(value) - 500),
      );
    expect(chairs({ width: 120 })).toEqual([
      [-30, -50],
      [30, -50],
      [80, 0],
      [30, 50],
      [-30, 50],
      [-80, 0],
    ]);
    // The turn brings the left chair to the top left, so guest one moves to it. A chair 50 from
    // the centre is then about 35 away along each axis.
    expect(chairs({ rotation: 45 }).slice(0, 2)).toEqual([
      [-35, -35],
      [35, -35],
    ]);
  });
});

describe('edits', () => {
  // Letter case is ignored, so b4 blocks B4 and the copy becomes B5.
  it.each([
    ['B3', ['B3', 'b4'], 'B5'],
    ['Bar 12', ['Bar 12'], 'Bar 13'],
    ['Patio', ['Patio'], 'Patio1'],
    ['B99', ['B99'], 'B1'],
  ])('copies %s among %j as %s', (name, taken, copy) => {
    // The offset of 60 would put x at 4050, which is held at the world's edge, while y simply goes
    // from 500 to 560.
    expect(copyOfTable(named(...taken), tableOf(name, { x: 3990 }))).toMatchObject({
      name: copy,
      x: 4000,
      y: 560,
    });
  });

  it('takes the first free number, and says when there is none', () => {
    const room = named('T1', 'T3', 'T4');
    // x snaps from 111 to 120, and y is held at 3800, the furthest down that a new table is put.
    expect(newTable(room, 'circle', { x: 111, y: 3950 })).toMatchObject({
      name: 'T2',
      x: 120,
      y: 3800,
      seating_arrangement: 'round-4',
    });
    // Other tables hold T3 and T4, so the search goes on to 5.
    expect(withFreeLabel(room, room.tables[0]!, 'T', 3).name).toBe('T5');
    expect(withFreeLabel(room, room.tables[0]!, 'T', 1).name).toBe('T1');
    expect(() => newTable(allOf('T'), 'circle', { x: 0, y: 0 })).toThrow('No unused T numbers remain.');
    expect(() => withFreeLabel(allOf('B'), tableOf('T1'), 'B', 1)).toThrow('No unused table numbers remain');
    expect(() => copyOfTable(allOf('B'), tableOf('B7'))).toThrow('All numbers for this letter are in use.');
  });

  it('moves a group in steps, as far as the world goes, and shares the tables it left alone', () => {
    // B is 50 short of the right edge, which limits A as well. The 10 upwards is too little for a
    // step and moves neither.
    const room = roomOf([tableOf('A', { x: 100 }), tableOf('B', { x: 3950 }), tableOf('C')]);
    const moved = moveTables(room, [room.tables[0]!.id, room.tables[1]!.id], { x: 75, y: -10 });
    expect(xyOf(moved.tables)).toEqual([
      [150, 500],
      [4000, 500],
      [500, 500],
    ]);
    // Compares identity: an equal copy would not do.
    expect(moved.tables[2]).toBe(room.tables[2]);
  });
});

describe('timeline frames', () => {
  // On this date minutes count from zero, so 01:00 is minute 60. The buffers hold the table from
  // 45 to 165, with the guests there from 60 to 150. The untidy name checks that spaces are
  // trimmed and the middle name is passed over.
  const booking = (time: string, fields: Partial<TableBooking> = {}): TableBooking => ({
    table_id: 'table',
    status: 'confirmed',
    guest_name: '  ada  king lovelace ',
    party_size: 2,
    date: '1970-01-01',
    time,
    duration_minutes: 90,
    buffer_before: 15,
    buffer_after: 15,
    ...fields,
  });
  // Leaves out the opening frame, in which the table is still free.
  const timeline = (...bookings: TableBooking[]) =>
    tableFrames(bookings)
      .slice(1)
      .map(({ minute, status, initials }) => [minute, status, initials]);

  it('holds the table through the buffers and shows the guests between them', () => {
    // The cancelled booking adds no frames, so the table stays free from 165 on.
    expect(timeline(booking('01:00'), booking('05:00', { status: 'cancelled' }))).toEqual([
      [45, 'confirmed', ''],
      [60, 'confirmed', 'A.L'],
      [150, 'confirmed', ''],
      [165, undefined, ''],
    ]);
    const frames = tableFrames([booking('01:00')]);
    // These indexes count the opening frame too: minute 45 begins frame 1, 59 is still within it,
    // and any late minute falls in the last.
    expect([0, 45, 59, 60, 9999].map((minute) => frameAt(frames, minute))).toEqual([0, 1, 1, 2, 4]);
  });

  it('seats nobody whose arrival was refused', () => {
    const arrived = booking('01:00', { status: 'seated' });
    expect(timeline(arrived)[1]).toEqual([60, 'seated', 'A.L']);
    expect(timeline({ ...arrived, sync_state: 'blocked' })[1]).toEqual([60, 'not saved', 'A.L']);
  });

  it("gives an overlap the later booking's status while the earlier guests still sit", () => {
    const overlapping = timeline(
      booking('01:00', { status: 'seated' }),
      booking('02:30', { guest_name: 'Walk-in' }),
    );
    // The second booking's buffer begins at 135, 15 minutes before 02:30, while the first guests
    // stay until 150. Between the two, the status is already the new one and the initials are
    // still the old. A name of one word gives its first two letters.
    expect(overlapping.slice(2, 4)).toEqual([
      [135, 'confirmed', 'A.L'],
      [150, 'confirmed', 'W.A'],
    ]);
  });
});
