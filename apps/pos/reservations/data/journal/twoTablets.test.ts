/*
 * Plays a repeatable run of random steps on two tablets of one restaurant, and checks after each
 * that no stored booking has lost an earlier edit. `perform` turns a step into calls on the chosen
 * tablet and answers something only when a command was made, which is how the test counts
 * commands. At the end both tablets go online and sync in turn. The operations left in their
 * journals are then held against the ids that the database has answered, and no two active
 * bookings may share a table at overlapping times.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { overlaps, spanOf } from '../../model/availability/busySpans';
import { activeBooking, type Booking } from '../../model/booking';
import { draftOf } from '../../testing/bookingFixtures';
import { type BookingTablet, bookingTablet, unbookedRestaurant } from '../../testing/bookingTablet';

const OWN_FIELDS = ['notes', 'allergies'] as const;

/**
 * A kind that is listed more than once is drawn that much more often: three of the 17 entries are
 * `book`, so about one step in six adds a booking.
 */
const stepArbitrary = fc.record({
  onFirst: fc.boolean(),
  kind: fc.constantFrom(
    ...(['book', 'book', 'book', 'move', 'cancel', 'seat', 'seatAndNote', 'assign', 'note', 'note'] as const),
    ...(['outage', 'loseAnswer', 'restart', 'reload', 'sync', 'insist', 'insist'] as const),
  ),
  pick: fc.nat(3),
  time: fc.constantFrom('17:00', '18:00', '19:00', '20:30'),
  tableName: fc.constantFrom('T1', 'T2', 'T9', null),
});

type Step = typeof stepArbitrary extends fc.Arbitrary<infer Value> ? Value : never;
type Restaurant = Awaited<ReturnType<typeof unbookedRestaurant>>;

/** The first tablet seats and edits a booking that the second has changed. Chance alone seldom gets that far. */
const OPENING = (['book', 'note', 'seatAndNote'] as const).flatMap((kind): Step[] => {
  // Only `note` falls to the second tablet. It reloads first and `seatAndNote` does not, so the
  // first tablet then works from a copy older than that note.
  const step = { onFirst: kind !== 'note', pick: 0, time: '17:00', tableName: 'T1' } as const;
  return [
    { ...step, kind },
    { ...step, kind: 'sync' },
  ];
});

/** Answers a command's rows; nothing when the step is not one. */
async function perform(
  { kind, pick, time, tableName, onFirst }: Step,
  tablet: BookingTablet,
  restaurant: Restaurant,
) {
  const { app, device } = tablet;
  const { restaurantId, table } = restaurant;
  const table_id = tableName && table(tableName);
  const field = OWN_FIELDS[onFirst ? 0 : 1];
  if (kind === 'note') await tablet.reload();
  const known = await app.cachedRows(restaurantId);
  // Oldest first, so that a pick means the same booking on either tablet once both know the same
  // rows. With two bookings, pick 3 takes index 1. With none, the index is NaN and `booking`
  // undefined, and the guarded actions do nothing.
  const booking = known.sort((a, b) => a.created_at.localeCompare(b.created_at))[pick % known.length];
  const assign = ({ id }: Booking) => {
    const assignment = { reservationId: id, tableId: table_id ?? table('T2'), oversized: false };
    return app.applyAssignments(restaurantId, [assignment]);
  };

  // Each tablet counts up in a field of its own, so the other's stale copy shows as a lower count.
  const note = (row: Booking) => tablet.edit(row, { [field]: String(Number(row[field]) + 1) });

  const actions = {
    book: () => app.saveBooking(restaurantId, draftOf({ time, table_id })),
    move: () => booking && tablet.edit(booking, { time, table_id }),
    note: () => booking && note(booking),
    seatAndNote: async () => booking && note(await tablet.seat(booking.id)),
    cancel: () => booking && tablet.edit(booking, { status: 'cancelled' }),
    seat: () => booking && tablet.seat(booking.id),
    assign: () => booking && assign(booking),
    outage: () => device.online.set(!device.online.get()),
    loseAnswer: () => void device.loseNextAnswer('apply_pos_reservation_operation'),
    restart: tablet.restart,
    reload: async () => void (await tablet.reload()),
    sync: tablet.sync,
    // Insisting sends an operation that was counted when it was made, so the answer is null.
    insist: () => app.retryRefused(restaurantId).then(() => null),
  };
  return actions[kind]();
}

test.each([
  ...[1, 2, 3, 4, 5].map((seed) => ({ seed, insists: false })),
  ...[117, 130].map((seed) => ({ seed, insists: true })),
])(
  'every command is applied once, left blocked or corrected, and undoes no other, with seed $seed (staff insist: $insists)',
  async ({ seed, insists }) => {
    const restaurant = await unbookedRestaurant();
    const { restaurantId, sql } = restaurant;
    const tablets = [await bookingTablet(restaurant), await bookingTablet(restaurant)] as const;
    let commands = 0;
    let before: Booking[] = [];
    async function expectNothingUndone() {
      const rows = await restaurant.stored();
      for (const earlier of before) {
        // Bookings are cancelled but not deleted, so a missing row fails here too. A field that is
        // still null counts as 0.
        const row = rows.find(({ id }) => id === earlier.id)!;
        for (const field of OWN_FIELDS)
          expect(Number(row[field])).toBeGreaterThanOrEqual(Number(earlier[field]));
      }
      before = rows;
    }
    // The six opening steps come before 60 drawn ones. `unbiased` keeps fast-check from favouring
    // extreme values.
    for (const step of [...OPENING, ...fc.sample(stepArbitrary, { seed, numRuns: 60, unbiased: true })]) {
      const tablet = tablets[step.onFirst ? 0 : 1];
      if (step.kind === 'insist' && !insists) continue;
      if (await perform(step, tablet, restaurant)) commands += step.kind === 'seatAndNote' ? 2 : 1;
      await expectNothingUndone();
    }

    const left: string[] = [];
    for (const tablet of tablets) {
      tablet.device.online.set(true);
      tablet.device.endFaults();
      await tablet.sync();
      await expectNothingUndone();
      const journal = await tablet.app.journalFor(restaurantId);
      // What is left after a sync online must be blocked, and staff must see an error exactly when
      // something is pending.
      expect(journal.hasReadyOperations).toBe(false);
      expect(tablet.status().error !== '').toBe(tablet.status().pending > 0);
      left.push(...journal.state.operations.map(({ id }) => id));
    }
    const applied = await sql.value<string[]>(
      `select array_agg(request_id) from private.request_answers where restaurant_id = $1 and scope = 'reservation'`,
      [restaurantId],
    );
    expect(applied.filter((id) => left.includes(id))).toEqual([]);
    // Staff’s next change of a booking takes the place of a refused one.
    expect(applied.length + left.length).toBeLessThanOrEqual(commands);

    const holders = (await restaurant.stored()).filter((row) => row.table_id && activeBooking(row));
    // Both lists hold the same objects, so `a !== b` leaves out only the booking itself.
    const doubleBooked = holders.filter((a) =>
      holders.some((b) => a !== b && a.table_id === b.table_id && overlaps(spanOf(a), spanOf(b))),
    );
    expect(doubleBooked).toEqual([]);
  },
);
