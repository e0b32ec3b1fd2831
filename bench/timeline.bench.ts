/*
 * Checks how the building of a day's timeline scales with the number of bookings. The same work is
 * timed at 5,000 and at 20,000 rows, and the ratio carries the budget.
 */
import { it } from 'vitest';
import { addDays } from '@/lib/zonedTime';
import { clock } from '@/reservations/model/reservationTime';
import { timelineItems } from '@/reservations/model/timeline/timelineItems';
import { bookingOf, DAY, experienceOf, tableOf } from '@/reservations/testing/bookingFixtures';
import { figuresOf, medianMs } from './support/figures';

const report = figuresOf('Reservations workspace');

const capacityTables = Array.from({ length: 200 }, (_, index) => tableOf(`T${index}`, 4));
const experience = experienceOf({ service_start: '08:00', service_end: '23:30' });

function timeItems(count: number) {
  // Made outside the timed work. The remainders spread the rows over 32 dates, 57 times and the
  // 200 tables: row 250 falls 26 days after DAY, at clock(480 + 22 * 15), on T50.
  const rows = Array.from({ length: count }, (_, index) =>
    bookingOf(`booking-${index}`, {
      date: addDays(DAY, index % 32),
      time: clock(480 + (index % 57) * 15),
      table_id: `T${index % 200}`,
    }),
  );
  return medianMs(() => timelineItems({ rows, capacityRows: rows, capacityTables, date: DAY, experience }));
}

it('builds the timeline in a time that grows with the bookings, and no faster', async () => {
  const usual = await timeItems(5000);
  report('Timeline of 5,000 bookings', usual, { unit: 'ms' });
  // Linear work would give 4 and quadratic work 16, so a budget of 5 allows for noise but not for
  // a steeper curve.
  report('Four times the bookings take', (await timeItems(20_000)) / usual, { budget: 5, unit: '×' });
});
