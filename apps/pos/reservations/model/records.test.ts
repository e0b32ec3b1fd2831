/*
 * Checks the steps that turn loose input into values with fixed rules: a row parsed into a booking
 * and then labelled, wall-clock arithmetic, opening hours, and the closed parts of a day. The
 * inputs are fixtures and literal instants, so the current time plays no part.
 */
import { expect, test } from 'vitest';
import { bookingOf, experienceOf } from '../testing/bookingFixtures';
import { closedIntervalsForExperience } from './experience';
import { bookingSchema } from './readBookings';
import { clock, restaurantNow, startMinute } from './reservationTime';
import { normalizeOperatingHours } from './serviceInfo';
import { reservationStatusLabel } from './statusLabels';

test('a row is read into a booking that cannot contradict its status', () => {
  const late = {
    ...bookingOf('a'),
    running_late: true,
    table_id: 'T1',
    short_seating: 30,
    guest_phone: null,
  };
  expect(reservationStatusLabel(bookingSchema.parse(late))).toBe('Running late');
  expect(bookingSchema.parse({ ...late, status: 'no-show' })).toMatchObject({
    running_late: false,
    table_id: null,
    short_seating: null,
    guest_phone: '',
  });
  // A missing `allergies` would be filled in, but null is refused, and the message names the
  // field.
  expect(() => bookingSchema.parse({ ...late, allergies: null })).toThrow('allergies');
});

test('time is the restaurant’s wall time, through midnight and clock changes', () => {
  expect([clock(-30), clock(1440), clock(1515)]).toEqual(['23:30', '00:00', '01:15']);
  const wallMinute = (instant: string) => startMinute(restaurantNow('Europe/London', new Date(instant)));
  // London's clocks go forward at 01:00Z that day, from 00:59 to 02:00, so one real minute counts
  // as 61.
  expect(wallMinute('2026-03-29T01:00Z') - wallMinute('2026-03-29T00:59Z')).toBe(61);
  // When the clocks go back, 00:30Z and 01:30Z both read 01:30 on the wall and become the same
  // minute.
  expect(wallMinute('2026-10-25T01:30Z')).toBe(wallMinute('2026-10-25T00:30Z'));
  expect(restaurantNow('Pacific/Auckland', new Date('2026-06-12T12:05Z'))).toEqual({
    date: '2026-06-13',
    time: '00:05',
  });
});

test('only well-formed opening hours are kept', () => {
  // The first entry passes through a numeric string, cut seconds and the other spelling of its
  // end. The others fail on day 8, a missing leading zero, 24:00, and null.
  const hours = normalizeOperatingHours([
    { day_of_week: '3', start_time: '09:00:00', endTime: '01:00' },
    { day_of_week: 8, start_time: '09:00', end_time: '17:00' },
    { day_of_week: 1, start_time: '9:00', end_time: '17:00' },
    { day_of_week: 1, start_time: '09:00', end_time: '24:00' },
    null,
  ]);
  expect(hours).toEqual([{ dayOfWeek: 3, startTime: '09:00', endTime: '01:00' }]);
});

// Closed spans are minutes of one day: a service past midnight leaves 02:00 to 22:00 (120 to
// 1320), and equal times leave nothing closed.
test.each([
  ['22:00', '02:00', [{ start: 120, end: 1320 }]],
  ['12:00', '12:00', []],
  ['00:00', '23:00', [{ start: 1380, end: 1440 }]],
])('a service from %s to %s is closed for %j', (service_start, service_end, closed) => {
  expect(closedIntervalsForExperience(experienceOf({ service_start, service_end }))).toEqual(closed);
});
