import { seatCount } from '@/floor/model/floorRecords';
import { holdersByTable, overlaps, spanOf } from '../availability/busySpans';
import { SHORTEST_STAY_MINUTES } from '../availability/nowSeating';
import type { Booking } from '../booking';
import type { CursorPosition } from '../reservationCursor';
import type { ReservationTable } from '../reservationTable';
import { MINUTES_PER_DAY, startMinute } from '../reservationTime';

/** A table that staff may still give to a booking, for a shorter stay or with too few seats. */
export interface AssignmentOffer {
  table: ReservationTable;
  duration: number;
  oversized: boolean;
}

/** What can be done with a table that is not available as asked. Throws when nothing can. */
export function assignmentOffer(
  booking: Booking,
  table: ReservationTable,
  rows: readonly Booking[],
  reason?: string | null,
): AssignmentOffer {
  const start = startMinute(booking);
  const taken = holdersByTable(rows, booking.id).get(table.id)?.map(spanOf) ?? [];
  if (taken.some((span) => span.start <= start && span.end > start - booking.buffer_before)) {
    throw new Error('This table is occupied at the start of the reservation.');
  }

  const gaps = taken
    .filter((span) => span.start > start)
    .map((span) => span.start - booking.buffer_after - start);
  const duration = Math.min(booking.duration_minutes, ...gaps);
  const oversized = booking.party_size > seatCount(table);
  if (duration < SHORTEST_STAY_MINUTES) throw new Error('There is not enough time available at this table.');
  if (duration === booking.duration_minutes && !oversized)
    throw new Error(reason || 'This table is unavailable.');
  return { table, duration, oversized };
}

/** The booking that a tap on a table means: the one there at the cursor, or else its first of that day. */
export function bookingOnTable(rows: readonly Booking[], tableId: string, { date, minute }: CursorPosition) {
  const holders = holdersByTable(rows).get(tableId) ?? [];
  const isThere = (row: Booking) =>
    startMinute(row) <= minute && minute < startMinute(row) + row.duration_minutes;
  return holders.find(isThere) ?? holders.find((row) => row.date === date);
}

/** A scrub passes midnight a moment before the floor hears of the new day. */
const MIDNIGHT_MARGIN = 120;

/** The bookings that the floor may have to show while the cursor is on this date. */
export function bookingsOfDay(rows: readonly Booking[], date: string): Booking[] {
  const midnight = startMinute({ date, time: '00:00' });
  const day = { start: midnight - MIDNIGHT_MARGIN, end: midnight + MINUTES_PER_DAY + MIDNIGHT_MARGIN };
  return rows.filter((row) => overlaps(spanOf(row), day));
}
