import { wallClock } from '@/lib/zonedTime';
import { spanOf } from '@/reservations/model/availability/busySpans';
import { activeBooking, type Booking } from '@/reservations/model/booking';
import { startMinute, withoutSeconds } from '@/reservations/model/reservationTime';

const SHORT_SEATING_MINUTES = 60;

/** Whether a table without guests may take a walk-in. */
export type TableAvailability = {
  /** A booking holds the table at this moment, buffers included. */
  reservedNow: boolean;
  minutesUntilNext: number | null;
  shortSeating: boolean;
  description: string;
};

/** The restaurant's date, and its time on the scale of `startMinute` with the seconds as a fraction. */
export function restaurantClock(now: number, timeZone: string): { date: string; minute: number } {
  const wall = wallClock(now, timeZone);
  return { date: wall.date, minute: startMinute(wall) + wall.second / 60 };
}

export function tableAvailability(
  tableId: string,
  reservations: readonly Booking[],
  now: number,
  timeZone: string,
): TableAvailability {
  const { date, minute } = restaurantClock(now, timeZone);
  const holding = reservations.filter((booking) => booking.table_id === tableId && activeBooking(booking));
  const [next] = holding
    .filter((booking) => startMinute(booking) > minute)
    .sort((a, b) => startMinute(a) - startMinute(b));
  const until = next?.date === date ? withoutSeconds(next.time) : 'tomorrow';
  return {
    reservedNow: holding.map(spanOf).some(({ start, end }) => start <= minute && minute < end),
    minutesUntilNext: next ? Math.ceil(startMinute(next) - minute) : null,
    shortSeating: !!next && spanOf(next).start - minute < SHORT_SEATING_MINUTES,
    description: `This table is unoccupied and will be unoccupied until ${until}.`,
  };
}
