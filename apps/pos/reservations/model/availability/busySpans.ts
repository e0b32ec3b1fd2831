import { groupBy } from '@/lib/collections';
import { mergedSpans, type Span } from '@/lib/spans';
import { activeBooking, type Booking } from '../booking';
import type { Buffers } from '../experience';
import { type Moment, startMinute } from '../reservationTime';

/** Stays are half-open: one that ends at a minute does not collide with one that starts at it. */
export const overlaps = (a: Span, b: Span): boolean => a.start < b.end && a.end > b.start;

/** How long a stay holds its table. */
export function busySpan(stay: Moment & { duration_minutes: number }, buffers: Buffers): Span {
  const start = startMinute(stay);
  return { start: start - buffers.buffer_before, end: start + stay.duration_minutes + buffers.buffer_after };
}

export const spanOf = (booking: Booking): Span => busySpan(booking, booking);

/** The bookings that hold each table. The one being placed never stands in its own way. */
export function holdersByTable(bookings: readonly Booking[], excludeId?: string | null) {
  const holders = bookings.filter((each) => each.table_id && each.id !== excludeId && activeBooking(each));
  return groupBy(holders, ({ table_id }) => table_id);
}

/** When each table is taken, as sorted spans that do not touch. */
export const busyTimes = (bookings: readonly Booking[], excludeId?: string | null) =>
  new Map([...holdersByTable(bookings, excludeId)].map(([id, held]) => [id, mergedSpans(held.map(spanOf))]));

/** How many of the sorted spans start before the minute. */
export function countStartingBefore(spans: readonly Span[], minute: number): number {
  let low = 0;
  let high = spans.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((spans[middle] as Span).start < minute) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** `busy` is one table's entry of `busyTimes`. */
export function isFree(wanted: Span, busy: readonly Span[] = []): boolean {
  const before = busy[countStartingBefore(busy, wanted.end) - 1];
  return !before || before.end <= wanted.start;
}
