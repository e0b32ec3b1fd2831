/*
 * Checks how the calendar's layout time scales, by laying out the same kind of bookings at two
 * sizes and comparing the cost per 5,000.
 */
import { it } from 'vitest';
import { addDays } from '@/lib/zonedTime';
import { calendarLayout } from '@/reservations/model/calendar/calendarLayout';
import { DAYS } from '@/reservations/model/calendar/calendarMetrics';
import { clock } from '@/reservations/model/reservationTime';
import { bookingOf, DAY, tableOf } from '@/reservations/testing/bookingFixtures';
import { figuresOf, medianMs } from './support/figures';

const report = figuresOf('Reservation calendar');

const tables = Array.from({ length: 200 }, (_, index) => tableOf(`T${index}`, 4));

function layoutMs(count: number) {
  const bookings = Array.from({ length: count }, (_, index) =>
    bookingOf(`booking-${index}`, {
      date: addDays(DAY, index % DAYS),
      time: clock(480 + ((index * 11) % 57) * 15),
      table_id: `T${index % tables.length}`,
    }),
  );
  return medianMs(() => calendarLayout(bookings, tables, DAY, tables, DAYS));
}

it('lays out a week in time that grows with its bookings', async () => {
  const full = await layoutMs(5000);
  report('Layout of 5,000 bookings', full, { unit: 'ms' });
  // The budget comes from the smaller run: if that took 10 ms, 15 are allowed here. Quadratic work
  // would take 16 times as long in all, or 4 times per 5,000, and exceed it.
  report('Layout of 20,000, per 5,000', (await layoutMs(20_000)) / 4, {
    budget: Math.ceil(full * 1.5),
    unit: 'ms',
  });
});
