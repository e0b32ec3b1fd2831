import { spanOf } from '@/reservations/model/availability/busySpans';
import { activeBooking, type Booking } from '@/reservations/model/booking';
import { restaurantClock, startMinute, withoutSeconds } from '@/reservations/model/reservationTime';

const SHORT_SEATING_MINUTES = 60;

/** Whether a table without guests may take a walk-in. */
export type TableAvailability = {
  /** A booking holds the table at this moment, buffers included. */
  reservedNow: boolean;
  minutesUntilNext: number | null;
  shortSeating: boolean;
  description: string;
};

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
    reservedNow: holding.some((booking) => spanOf(booking).start <= minute && minute < spanOf(booking).end),
    minutesUntilNext: next ? Math.ceil(startMinute(next) - minute) : null,
    shortSeating: !!next && spanOf(next).start - minute < SHORT_SEATING_MINUTES,
    description: `This table is unoccupied and will be unoccupied until ${until}.`,
  };
}
