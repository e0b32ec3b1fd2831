import { seatCount } from '@/floor/model/floorRecords';
import { mergedSpans, type Span } from '@/lib/spans';
import { type Booking, isAwaited } from '../booking';
import { type ReservationExperience, usesRoom } from '../experience';
import type { ReservationTable } from '../reservationTable';
import { startMinute } from '../reservationTime';
import { busyTimes, countStartingBefore, isFree, spanOf } from './busySpans';
import { nightOf } from './serviceHours';

export interface TableAssignment {
  reservationId: string;
  tableId: string;
  /** The party is larger than the table. */
  oversized: boolean;
}

export interface AssignmentSolution {
  name: 'Efficiency first' | 'Chronological' | 'Flexible';
  assignments: TableAssignment[];
  /** Ids of the bookings that got no table. */
  unassigned: string[];
  wastedSeats: number;
}

interface TableDay {
  id: string;
  seats: number;
  busy: Span[];
}

const largestParty = (a: Booking, b: Booking) => b.party_size - a.party_size;
const earliest = (a: Booking, b: Booking) => startMinute(a) - startMinute(b);
const fewestSeats = (a: TableDay, b: TableDay) => a.seats - b.seats;
const mostSeats = (a: TableDay, b: TableDay) => b.seats - a.seats;

const STRATEGIES = [
  { name: 'Efficiency first', bookingOrder: largestParty, tableOrder: fewestSeats },
  { name: 'Chronological', bookingOrder: earliest, tableOrder: fewestSeats },
  { name: 'Flexible', bookingOrder: earliest, tableOrder: mostSeats },
] as const;

/** The first free table that seats the party, or else the largest free one. */
function tableFor(partySize: number, span: Span, tables: readonly TableDay[]): TableDay | undefined {
  let largest: TableDay | undefined;
  for (const table of tables) {
    if (!isFree(span, table.busy)) continue;
    if (table.seats >= partySize) return table;
    if (!largest || table.seats > largest.seats) largest = table;
  }
  return largest;
}

function solve(name: AssignmentSolution['name'], bookings: readonly Booking[], tables: readonly TableDay[]) {
  const solution: AssignmentSolution = { name, assignments: [], unassigned: [], wastedSeats: 0 };
  for (const booking of bookings) {
    const span = spanOf(booking);
    const table = tableFor(booking.party_size, span, tables);
    if (!table) {
      solution.unassigned.push(booking.id);
      continue;
    }
    const spareSeats = table.seats - booking.party_size;
    solution.assignments.push({ reservationId: booking.id, tableId: table.id, oversized: spareSeats < 0 });
    solution.wastedSeats += Math.max(0, spareSeats);
    table.busy.splice(countStartingBefore(table.busy, span.start), 0, span);
  }
  return solution;
}

/** Three ways to give the room's tables to the bookings of a day, or a night, that have none. */
export function assignmentSolutions(
  bookings: readonly Booking[],
  tables: readonly ReservationTable[],
  date: string,
  experience: ReservationExperience | undefined,
  roomId: string,
  /** When guests who are there now, or are expected at joined tables, hold each table. */
  taken: ReadonlyMap<string | null, readonly Span[]> = new Map(),
): AssignmentSolution[] {
  const candidates = bookings
    .filter((booking) => nightOf(booking, experience) === date && !booking.table_id && isAwaited(booking))
    .filter(({ experience_id }) => !experience || experience_id === experience.id)
    .filter(({ room_id }) => !room_id || room_id === roomId);
  const isOffered = !experience || usesRoom(experience, roomId);
  const roomTables = tables.filter(({ room_id }) => isOffered && room_id === roomId);
  const busy = busyTimes(bookings);
  const spansAt = (id: string) => [...(busy.get(id) ?? []), ...(taken.get(id) ?? [])];

  return STRATEGIES.map(({ name, bookingOrder, tableOrder }) => {
    const days = roomTables.map((table) => ({
      id: table.id,
      seats: seatCount(table),
      busy: mergedSpans(spansAt(table.id).map((span) => ({ ...span }))),
    }));
    return solve(name, [...candidates].sort(bookingOrder), days.sort(tableOrder));
  });
}
