/*
 * Times booking work at full size: finding a day's start times, proposing table assignments, and
 * applying one realtime change. All of it draws on the same 200 tables and on 5,000 generated
 * bookings, which a parameter spreads over a number of days. The first test calls the model
 * functions directly, while the second goes through a store and journal set up beforehand, outside
 * the timing.
 */
import { it, onTestFinished, vi } from 'vitest';
import { addDays } from '@/lib/zonedTime';
import { assignmentSolutions } from '@/reservations/model/availability/assignmentSolutions';
import { availableTimesFor } from '@/reservations/model/availability/localAvailability';
import { MAX_CONFIRMED } from '@/reservations/model/journal/journalState';
import { clock } from '@/reservations/model/reservationTime';
import { bookingOf, DAY, draftOf, experienceOf, tableOf } from '@/reservations/testing/bookingFixtures';
import { bookingTablet, unbookedRestaurant } from '@/reservations/testing/bookingTablet';
import { figuresOf, medianMs } from './support/figures';

const report = figuresOf('Bookings');

const tables = Array.from({ length: 200 }, (_, index) => tableOf(`T${index}`, 2 + (index % 4) * 2));

/** A fifth of them have no table. */
const bookingsOver = (days: number) =>
  Array.from({ length: 5000 }, (_, index) =>
    bookingOf(`booking-${index}`, {
      date: addDays(DAY, index % days),
      time: clock(480 + ((index * 7) % 57) * 15),
      duration_minutes: 45,
      party_size: 1 + (index % 8),
      table_id: index % 5 === 0 ? null : `T${Math.floor(index / 25)}`,
    }),
  );

it('works out a day that holds all 5,000 bookings', async () => {
  const bookings = bookingsOver(1);
  // Generated bookings start between 08:00 and 22:00 and last 45 minutes, so these hours cover
  // them all.
  const allDay = experienceOf({ service_start: '08:00', service_end: '23:30' });
  const times = await medianMs(() => availableTimesFor(draftOf(), tables, bookings, allDay));
  report('A day’s start times', times, { budget: 50, unit: 'ms' });
  const proposals = await medianMs(() => assignmentSolutions(bookings, tables, DAY, undefined, 'room'));
  report('Three assignment proposals', proposals, { budget: 200, unit: 'ms' });
});

it('applies a realtime change, with the journal full', async () => {
  const restaurant = await unbookedRestaurant();
  const { app } = await bookingTablet(restaurant);
  const journal = await app.journalFor(restaurant.restaurantId);
  const store = new app.ReservationStore(restaurant.restaurantId);
  // The days run from 0 to 32 after `DAY`, the same span that is loaded into the store below.
  const bookings = bookingsOver(33);
  await store.load(DAY, addDays(DAY, 32));
  store.patch(bookings);
  journal.state = { ...journal.state, confirmed: bookings.slice(0, MAX_CONFIRMED) };

  // The work counts, and not the wait for what else may change.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Registered as a hook, so real timers come back even when the test fails.
  onTestFinished(() => void vi.useRealTimers());
  const change = await medianMs(async (run) => {
    const row = { ...bookings[run], time: '12:00', updated_at: `${DAY}T11:00:00Z` };
    store.applyChange({ eventType: 'UPDATE', old: {}, new: row });
    // `setImmediate` is not among the faked timers, so this really yields and lets queued promise
    // work run before the timers are fired.
    await new Promise(setImmediate);
    // Fires the timers now waiting, but not those that they set in turn.
    vi.runOnlyPendingTimers();
  });
  report('One realtime change, shown and stored', change, { budget: 16, unit: 'ms' });
});
