import { along, normalDegrees, type Point, rotate } from '@/lib/geometry';
import type { FloorTable } from '../floorRecords';
import { seatLocations } from './seating';

/** From a seat point to the middle of its chair, towards the table. */
export const CHAIR_INSET = 5;
const LEVEL_TOLERANCE = 0.001;

const bearing = ({ x, y }: Point) => normalDegrees((Math.atan2(x, -y) * 180) / Math.PI);

const isAbove = (a: Point, b: Point) => (Math.abs(a.y - b.y) < LEVEL_TOLERANCE ? a.x < b.x : a.y < b.y);

/** The middles of the chairs in the world, in the order guests are numbered: clockwise from the top left. */
export function guestSeats(table: FloorTable): Point[] {
  const chairs = seatLocations(table)
    .map((seat) => along(seat, rotate({ x: 0, y: 1 }, seat.turn), CHAIR_INSET))
    .map((middle) => rotate(middle, table.rotation))
    .sort((a, b) => bearing(a) - bearing(b));
  if (chairs.length === 0) return [];
  const first = chairs.indexOf(chairs.reduce((top, chair) => (isAbove(chair, top) ? chair : top)));
  return [...chairs.slice(first), ...chairs.slice(0, first)].map((chair) => along(table, chair, 1));
}
