/*
 * Checks the rules for offering a table, for finding the booking that a tap means, and for the
 * menu of each status. The offers are compared by the text that staff would read, so the rule and
 * its wording are tested together.
 */
import { expect, test } from 'vitest';
import { bookingOf, DAY, tableOf } from '../../testing/bookingFixtures';
import type { Booking } from '../booking';
import { positionAt } from '../reservationCursor';
import { bookingMenu, type DetailActions } from './bookingMenu';
import { offerTexts } from './promptTexts';
import { assignmentOffer, bookingOnTable } from './tableChoice';

/**
 * The time doubles as the id, so that an expected result names the booking by its start.
 */
const onTable = (time: string, fields?: Partial<Booking>) =>
  bookingOf(time, { time, table_id: 'T1', ...fields });

/**
 * Gives the offer's message or the thrown error's, so that one table of cases covers both. The
 * table has four seats, and "Closed" is the reason passed in for being unavailable.
 */
function outcome(fields: Partial<Booking>, others: Booking[]) {
  const booking = bookingOf('asked', fields);
  try {
    return offerTexts(assignmentOffer(booking, tableOf('T1', 4), [booking, ...others], 'Closed'), booking)
      .message;
  } catch (error) {
    return (error as Error).message;
  }
}

// The second case has 60 minutes until 20:00, less 10 before the next booking and 15 after this
// one, which leaves 35. In the fifth, the earlier stay ends at 19:00 exactly and the buffer of 5
// makes it a conflict. In the last, nothing is in the way and the seats suffice, so the given
// reason is shown.
test.each<[Partial<Booking>, Booking[], string]>([
  [{}, [onTable('20:00')], 'This table is available for 60 minutes.'],
  [
    { buffer_after: 15 },
    [onTable('20:00', { buffer_before: 10 })],
    'This table is available for 35 minutes.',
  ],
  [{}, [onTable('19:10')], 'There is not enough time available at this table.'],
  [{}, [onTable('18:00')], 'This table is occupied at the start of the reservation.'],
  [{ buffer_before: 5 }, [onTable('17:30')], 'This table is occupied at the start of the reservation.'],
  [{ party_size: 6 }, [], 'This party exceeds the table’s seat count. Assign this table anyway?'],
  [{}, [onTable('17:30'), onTable('19:00', { status: 'cancelled' })], 'Closed'],
])('a table that is not available at 19:00, case %#', (fields, others, message) => {
  expect(outcome(fields, others)).toBe(message);
});

test('a tap on a table means the booking there at the cursor, or else its first that day', () => {
  // The completed booking no longer holds the table, so 12:30 falls through to 14:00. The 23:30
  // booking lasts 90 minutes: it is still there at 00:45 the next day, but gone at 01:00.
  const rows = [onTable('12:00', { status: 'completed' }), onTable('14:00'), onTable('23:30')];
  const meant = (date: string, time: string) => bookingOnTable(rows, 'T1', positionAt({ date, time }))?.id;
  expect(meant(DAY, '12:30')).toBe('14:00');
  expect(meant('2026-06-13', '00:45')).toBe('23:30');
  expect(meant('2026-06-13', '01:00')).toBeUndefined();
});

test.each<[Partial<Booking>, string]>([
  [{ status: 'pending' }, 'Confirm reservation, Decline reservation, Cancel reservation'],
  [
    { running_late: true },
    'Assign table, Undo confirmation, Clear running late, No-show, Reschedule, Cancel reservation',
  ],
  [{ status: 'seated', table_id: 'T1' }, 'Change table, Undo arrival, Void reservation'],
  [{ status: 'no-show' }, 'Confirm reservation, Cancel reservation'],
  [{ status: 'completed' }, ''],
])('%j can be changed by: %s', (fields, labels) => {
  // The empty actions suffice because the test reads labels and presses nothing.
  const enabled = bookingMenu(bookingOf('a', fields), {} as DetailActions).filter(
    ({ disabled }) => !disabled,
  );
  // Skips "View reservation" and "Guest profile", which are enabled for every booking.
  expect(
    enabled
      .slice(2)
      .map(({ label }) => label)
      .join(', '),
  ).toBe(labels);
});
