'worklet';
// Runs on the UI thread too, for the chairs of a table being resized. Worklets are not hoisted: callees first.

import { clamp } from '@/lib/clamp';
import { normalDegrees, type Point, rotate } from '@/lib/geometry';
import { type FloorTable, seatCount } from '../floorRecords';
import {
  arrangements,
  type CircularArrangement,
  circularArrangements,
  DEFAULT_CIRCULAR_SEATING,
  DEFAULT_SQUARE_SEATING,
  formerSquareIds,
  type Side,
  sides,
} from './seatingArrangements';

/** The length of table edge that one guest needs. */
export const SEAT_PITCH = 60;
/** From the table's edge to a seat point. */
const SEAT_DISTANCE = 25;

/** In the table's own frame; `turn` is the direction away from the table, clockwise from the top. */
export interface SeatLocation extends Point {
  turn: number;
}

export function circularArrangement(id: string): CircularArrangement {
  return circularArrangements.find((each) => each.id === id) ?? DEFAULT_CIRCULAR_SEATING;
}

export function circularSeatCount(width: number, { startSeats, span }: CircularArrangement): number {
  const fullCircle = 2 * Math.floor(width / SEAT_PITCH) + startSeats - 2;
  return Math.max(1, Math.ceil((fullCircle * span) / 360));
}

/** In degrees, not reduced to one turn. */
export function circularSeatAngle(index: number, count: number, arrangement: CircularArrangement): number {
  const { span, center } = arrangement;
  return span === 360 ? (index * 360) / count : center - span / 2 + ((index + 0.5) * span) / count;
}

function circularSeatingId(table: FloorTable): string {
  const stored = circularArrangements.find(({ id }) => id === table.seating_arrangement);
  const startSeats = seatCount(table) - 2 * Math.floor(table.width / SEAT_PITCH) + 2;
  return stored?.id ?? `round-${clamp(startSeats, 2, 4)}`;
}

function squareSeatingId(table: FloorTable): string {
  const storedId = table.seating_arrangement ?? '';
  const match =
    arrangements.find(({ id }) => id === storedId || id === formerSquareIds[storedId]) ??
    arrangements.find(({ edges }) =>
      sides.every((side) => edges.includes(side) === table[`seats_${side}`] > 0),
    );
  return match?.id ?? DEFAULT_SQUARE_SEATING;
}

/** The table's arrangement; where it names none that suits its shape, the one its seats suggest. */
export function seatingId(table: FloorTable): string {
  return table.shape === 'circle' ? circularSeatingId(table) : squareSeatingId(table);
}

function isLengthwise(side: Side): boolean {
  return side === 'top' || side === 'bottom';
}

/** The table with the seats that its shape, size and arrangement give it. */
export function allocateSeats(table: FloorTable): FloorTable {
  const id = seatingId(table);
  const seated = {
    ...table,
    seating_arrangement: id,
    seats_top: 0,
    seats_right: 0,
    seats_bottom: 0,
    seats_left: 0,
  };
  if (table.shape !== 'circle') {
    for (const side of arrangements.find((each) => each.id === id)?.edges ?? []) {
      const length = isLengthwise(side) ? table.width : table.height;
      seated[`seats_${side}`] = Math.max(1, Math.floor(length / SEAT_PITCH));
    }
    return seated;
  }
  const arrangement = circularArrangement(id);
  const count = circularSeatCount(table.width, arrangement);
  for (let seat = 0; seat < count; seat++) {
    const angle = normalDegrees(circularSeatAngle(seat, count, arrangement));
    const nearestSide = sides[Math.round(angle / 90)] ?? 'top';
    seated[`seats_${nearestSide}`] += 1;
  }
  return { ...seated, height: table.width };
}

export function seatLocations(table: FloorTable): SeatLocation[] {
  if (table.shape === 'circle') {
    const count = seatCount(table);
    const arrangement = circularArrangement(seatingId(table));
    return Array.from({ length: count }, (_, seat) => {
      const turn = circularSeatAngle(seat, count, arrangement);
      return { ...rotate({ x: 0, y: -table.width / 2 - SEAT_DISTANCE }, turn), turn };
    });
  }
  return sides.flatMap((side, quarter) => {
    const count = table[`seats_${side}`];
    const lengthwise = isLengthwise(side);
    const outwards = side === 'top' || side === 'left' ? -1 : 1;
    const depth = outwards * ((lengthwise ? table.height : table.width) / 2 + SEAT_DISTANCE);
    return Array.from({ length: count }, (_, seat) => {
      const offset = (lengthwise ? table.width : table.height) * ((seat + 0.5) / count - 0.5);
      return { x: lengthwise ? offset : depth, y: lengthwise ? depth : offset, turn: quarter * 90 };
    });
  });
}
