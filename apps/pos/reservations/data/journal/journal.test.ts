/*
 * Runs a simulated tablet app against a backend whose rows `stored()` reads back, and checks what
 * becomes of booking changes that are queued, refused, retried or interrupted. A typical case
 * edits through the tablet, often offline, then awaits `tablet.sync()` and compares the backend's
 * rows with the tablet's own rows and status. Where two devices clash, a second `bookingTablet` is
 * opened on the same restaurant, and it must sync first so that its change is the one already
 * stored. The closing case drives `ReservationJournal` directly with fake ports, since it needs to
 * control when a write fails and which rows are held.
 */
import { seatTable } from '@local-backend/testing/seatedTables';
import { expect, onTestFinished, test, vi } from 'vitest';
import { indexById } from '@/lib/collections';
import type { Booking } from '../../model/booking';
import { bookingOf, DAY, draftOf } from '../../testing/bookingFixtures';
import { bookingTablet, unbookedRestaurant } from '../../testing/bookingTablet';
import { storageKey } from '../storageKey';
import { ReservationJournal } from './ReservationJournal';

/**
 * Picks out the requests that carry journal operations, so a case can lose an answer, refuse or
 * time them without touching other traffic.
 */
const OPERATION = 'apply_pos_reservation_operation';

/**
 * The restaurant's own fields are spread into the result, so a case can pass the whole of it to
 * `bookingTablet` again to get a second device.
 */
async function setUp() {
  const restaurant = await unbookedRestaurant();
  const tablet = await bookingTablet(restaurant);
  const book = (fields: Parameters<typeof draftOf>[0] = {}) =>
    tablet.app.saveBooking(restaurant.restaurantId, draftOf(fields));
  return { ...restaurant, tablet, book };
}

test('a booking made and edited offline survives a restart and a lost answer, once, with its table', async () => {
  const { tablet, book, stored, restaurantId } = await setUp();
  tablet.device.online.set(false);
  const created = await book({ guest_phone: '+44 7400 999000' });
  const edited = await tablet.edit(created, { notes: 'Window' });
  const last = await tablet.edit(edited, { allergies: 'Nuts' });

  // Both edits were made offline, so after the restart the pending row can come from nowhere but
  // the journal in storage.
  await tablet.restart();
  expect(await tablet.app.cachedRows(restaurantId)).toMatchObject([
    { notes: 'Window', sync_state: 'pending' },
  ]);
  tablet.device.online.set(true);
  // The change is then sent a second time. `toMatchObject` also compares array lengths, so a
  // booking stored twice would fail the single-row expectation below.
  tablet.device.loseNextAnswer(OPERATION);
  await tablet.sync();

  const rows = await stored();
  expect(rows).toMatchObject([
    { notes: 'Window', allergies: 'Nuts', table_name: 'T9', customer_id: expect.any(String) },
  ]);
  // The cached row must carry the backend's id by now, not the one the tablet gave it while
  // offline.
  expect(await tablet.app.cachedRows(restaurantId)).toMatchObject([{ id: rows[0]?.id }]);

  // A screen that still holds the local copy can go on editing it.
  await tablet.edit(last, { time: '20:00' });
  // `last` still has the id from before the sync. `enqueue` passes the change through the
  // journal's aliases, so it reaches the stored booking instead of an unknown one.
  await tablet.sync();
  expect(await stored()).toMatchObject([{ time: '20:00:00' }]);
  expect(tablet.status().pending).toBe(0);
});

test('changes that an earlier version of the app has left are sent', async () => {
  const { tablet, book, stored, restaurantId, table } = await setUp();
  const key = storageKey(restaurantId, 'outbox');
  await book({ guest_name: 'Zed' });
  await tablet.sync();
  tablet.device.online.set(false);
  await tablet.edit(await book(), { notes: 'Window' });
  // The outbox now holds changes of two kinds: those of a booking the backend has not heard of,
  // and one to a booking it already stores.
  await tablet.edit((await stored())[0]!, { table_id: table('T5') });
  const { operations, ...rest } = JSON.parse((await tablet.app.largeValues.getItem(key))!);
  // Rebuilds the older shape: operations without `seen`, plus two keys that `readJournal` does not
  // copy. Loading must cope with both differences.
  const earlier = operations.map(({ seen: _, ...operation }: object & { seen?: Booking }) => operation);
  const journal = { ...rest, operations: earlier, revisions: {}, drifts: {} };
  await tablet.app.largeValues.setItem(key, JSON.stringify(journal));
  // The running journal keeps its state in memory, and its next commit would write over the edited
  // text. Restarting makes the app read that text instead.
  await tablet.restart();
  tablet.device.online.set(true);
  await tablet.sync();
  expect(tablet.status()).toMatchObject({ pending: 0, error: '' });
  expect(await stored()).toMatchObject([
    { notes: 'Window', table_id: expect.any(String) },
    { guest_name: 'Zed', table_name: 'T5' },
  ]);
});

test('guests who were seated offline have their table, though whoever seated them has left the team since', async () => {
  const { tablet, book, stored, table, sql } = await setUp();
  await book({ time: '12:30', table_id: table('T1') });
  await tablet.sync();
  tablet.device.online.set(false);
  await tablet.seat((await stored())[0]!.id);
  // The staff member is deactivated after the seating but before it is sent, so the backend hears
  // of the arrival from somebody no longer active.
  await sql('update staff set is_active = false where id = $1', [tablet.device.register.staffId]);
  tablet.device.online.set(true);
  await tablet.sync();
  expect(await stored()).toMatchObject([{ status: 'seated', table_name: 'T1' }]);
});

test('a refusal holds back its own booking alone, until it is retried or discarded', async () => {
  const { tablet, book, stored, table, sql, restaurantId } = await setUp();
  const names = async () => (await stored()).map(({ guest_name }) => guest_name);
  tablet.device.online.set(false);
  await book({ guest_name: 'A', table_id: table('T1') });
  // B wants the table that A, queued first, is about to take. The note becomes a second operation
  // behind B's refused booking, which is why two are pending later.
  await tablet.edit(await book({ guest_name: 'B', table_id: table('T1') }), { notes: 'Held' });
  await book({ guest_name: 'C' });
  tablet.device.online.set(true);
  await tablet.sync();
  // C was queued after B and still arrives: a refusal is recorded on its operation and `flush`
  // goes on to the next ready one.
  expect(await names()).toEqual(['A', 'C']);
  const shown = await tablet.app.cachedRows(restaurantId);
  expect(shown.find(({ guest_name }) => guest_name === 'B')).toMatchObject({
    notes: 'Held',
    sync_state: 'blocked',
  });

  await tablet.app.dismissReservationSyncError(restaurantId);
  // The dismissal is stored as `isRead` on the operation, so it has to outlast the restart along
  // with the error text.
  await tablet.restart();
  const journal = await tablet.app.journalFor(restaurantId);
  expect(tablet.status()).toMatchObject({
    pending: 2,
    guestName: 'B',
    error: 'This table is already reserved at that time.',
    errorDismissed: true,
  });
  // The second operation is B's note, which waits without an error of its own. `discard` accepts
  // refused operations and throws for one that is merely waiting.
  await expect(journal.discard(journal.state.operations[1]?.id ?? '')).rejects.toThrow('Wait for');

  // With A gone, T1 is free at that time, so the same operation can succeed when tried again.
  await sql(`delete from restaurant_reservations where restaurant_id = $1 and guest_name = 'A'`, [
    restaurantId,
  ]);
  // Also while a pass is under way that tries nothing again.
  await Promise.all([false, true].map((retry) => tablet.app.syncReservations(restaurantId, retry)));
  // `retry` clears the stored errors, and the loop in `flush` asks `nextOperation` afresh on every
  // turn, so B and its note become ready again.
  expect(await stored()).toMatchObject([{ guest_name: 'B', notes: 'Held' }, { guest_name: 'C' }]);

  for (const guest_name of ['D', 'F']) await book({ guest_name, table_id: table('T9'), party_size: 5 });
  await tablet.sync();
  // The news of one guest that staff have closed hides no other's.
  for (const shown of [
    { guestName: 'D', errorDismissed: false },
    { guestName: 'F', errorDismissed: false },
    { guestName: 'D', errorDismissed: true },
  ]) {
    // The status prefers the first unread refusal: D, then F once D is closed. With both closed it
    // falls back to the first blocked operation, so D returns, marked as dismissed.
    expect(tablet.status()).toMatchObject(shown);
    await tablet.app.dismissReservationSyncError(restaurantId);
  }
  tablet.device.online.set(false);
  await book({ guest_name: 'E' });
  // `firstId` is D's operation at this point. F's refusal has been closed too, but closing a
  // notice does not give up the change.
  await journal.discard(tablet.status().firstId);
  tablet.device.online.set(true);
  await tablet.sync();
  expect(await names()).toEqual(['B', 'C', 'E']);
  // Staff have given up one booking, and not the other that was refused with it.
  expect(tablet.status()).toMatchObject({ pending: 1, guestName: 'F' });
});

test.each([
  { edit: 'queued', change: { notes: 'Window' }, isRefused: false },
  { edit: 'from a screen left open', change: { notes: 'Window' }, isRefused: false },
  { edit: 'queued', change: { allergies: 'Gluten' }, isRefused: true },
])('after an offline arrival, an edit $edit keeps what another tablet saved: $change', async (each) => {
  const restaurant = await setUp();
  const { tablet, book, stored, table } = restaurant;
  await book({ table_id: table('T1') });
  await tablet.sync();
  const [booking] = (await stored()) as [Booking];
  const other = await bookingTablet(restaurant);
  // This is stored while the first tablet still holds its older copy, so that tablet's later edits
  // start from a booking without the peanuts or the party of four.
  await other.edit(booking, { allergies: 'Peanuts', party_size: 4 });
  await other.sync();

  tablet.device.online.set(false);
  const moved = await tablet.edit(await tablet.seat(booking.id), { table_id: table('T2') });
  // A queued edit is made before the sync and waits with the arrival and the move. The other
  // variant below makes the same edit from the same `moved` copy, but after those have been sent.
  if (each.edit === 'queued') await tablet.edit(moved, each.change);
  tablet.device.online.set(true);
  await tablet.sync();
  if (each.edit !== 'queued') await tablet.edit(moved, each.change);
  await tablet.sync();

  // Notes were left alone by the other tablet, so they go in. Allergies were changed there to
  // peanuts, so "Gluten" is refused and the peanuts must stay.
  const own = each.isRefused ? {} : each.change;
  expect(await stored()).toMatchObject([{ table_name: 'T2', allergies: 'Peanuts', party_size: 4, ...own }]);
  expect(tablet.status().error).toBe(each.isRefused ? 'This reservation was changed on another device.' : '');
});

/** This tablet has a booking at T1, which another has since moved to T3. */
async function withTableChangedElsewhere() {
  const restaurant = await setUp();
  const { tablet, book, stored, table } = restaurant;
  await book({ table_id: table('T1') });
  await tablet.sync();
  // Read before the other tablet's move, so `booking` still says T1. Edits based on it act like
  // those of a screen that has not heard of T3.
  const [booking] = (await stored()) as [Booking];
  const other = await bookingTablet(restaurant);
  await other.edit(booking, { table_id: table('T3') });
  await other.sync();
  return { ...restaurant, booking };
}

test.each([
  { edit: 'party size', error: '' },
  { edit: 'table', error: 'This reservation was changed on another device.' },
])(
  'an offline arrival and change of $edit keep the table that another tablet chose',
  async ({ edit, error }) => {
    const { tablet, booking, stored, table } = await withTableChangedElsewhere();
    tablet.device.online.set(false);
    const change = edit === 'table' ? { table_id: table('T2') } : { party_size: 3 };
    await tablet.edit(await tablet.seat(booking.id), change);
    tablet.device.online.set(true);
    await tablet.sync();
    // A changed party size does not touch the table, so 3 is stored beside T3. A change to T2
    // clashes with T3 and is refused, and the party stays at the original 2.
    expect(await stored()).toMatchObject([{ table_name: 'T3', party_size: error ? 2 : 3 }]);
    expect(tablet.status().error).toBe(error);
  },
);

test.each([
  {
    theirs: { notes: 'Pram' },
    own: { time: '20:00', table: 'T2' },
    made: { notes: 'Pram', time: '20:00:00', table_name: 'T2' },
    agree: true,
  },
  { theirs: 'arrival', own: { notes: 'Pram' }, made: { notes: 'Pram', status: 'seated' }, agree: true },
  { theirs: { status: 'no-show' }, own: { status: 'no-show' }, made: { status: 'no-show' }, agree: true },
  {
    theirs: { table: 'T3' },
    own: { party_size: 1 },
    made: { table_name: 'T3', party_size: 1 },
    agree: true,
  },
  { theirs: { notes: 'Pram' }, own: { notes: 'Cake' }, made: { notes: 'Cake' } },
  { theirs: { allergies: 'Nuts' }, own: { allergies: 'Milk' }, made: { allergies: 'Milk' } },
  {
    theirs: { table: 'T3', time: '20:00' },
    own: { table: 'T2' },
    made: { table_name: 'T2', time: '20:00:00' },
  },
] as const)('$own is made after another tablet’s $theirs, if need be on "Retry"', async (each) => {
  const { theirs, own, made } = each;
  const restaurant = await setUp();
  const { tablet, book, stored, table, restaurantId } = restaurant;
  // Cases name tables, while edits need the ids of this restaurant. `table_id` is left out when no
  // table is named, so a notes-only case does not count as a table change.
  const changeOf = ({ table: name, ...change }: { table?: string }) => ({
    ...change,
    ...(name && { table_id: table(name) }),
  });
  await book({ table_id: table('T1') });
  await tablet.sync();
  const other = await bookingTablet(restaurant);
  const [booking] = (await stored()) as [Booking];
  if (theirs === 'arrival') await other.seat(booking.id);
  else await other.edit(booking, changeOf(theirs));
  await other.sync();
  const before = await stored();

  // `booking` predates the other tablet's change, which makes this edit one that was decided
  // without knowledge of it.
  await tablet.edit(booking, changeOf(own));
  await tablet.sync();
  // Cases without the `agree` key are those where both tablets changed the same thing, or where
  // the table was chosen for a time that has since moved.
  if (!('agree' in each)) {
    expect(tablet.status().error).toBe('This reservation was changed on another device.');
    // Another try alone overrules nobody.
    await tablet.app.syncReservations(restaurantId, true);
    // `toEqual` against the earlier snapshot demands that nothing in the rows has moved, not
    // merely the fields in dispute.
    expect(await stored()).toEqual(before);
    // Unlike the plain retry above, this carries the staff's decision to go ahead, and the refused
    // change is then made over the other tablet's.
    await tablet.app.retryRefused(restaurantId);
  }
  expect(tablet.status()).toMatchObject({ pending: 0, error: '' });
  expect(await stored()).toMatchObject([made]);
});

test.each([
  { choice: { table: 'T1' }, made: 'T1' },
  { choice: { table: 'T5' }, made: 'T5' },
  { choice: { notes: 'Window' }, made: 'T3' },
])('of two tables that two tablets have chosen, $made holds once staff have chosen $choice', async (each) => {
  const { tablet, booking, stored, table } = await withTableChangedElsewhere();
  // The tablet asks for T2 in place of T1 while the backend already has T3. The copy returned here
  // is the one staff go on editing.
  const refused = await tablet.edit(booking, { table_id: table('T2') });
  await tablet.sync();
  expect(tablet.status().error).toMatch('changed on another device');
  const { table: name, notes = '' }: { table?: string; notes?: string } = each.choice;
  await tablet.edit(refused, name ? { table_id: table(name) } : { notes });
  await tablet.sync();
  expect(await stored()).toMatchObject([{ table_name: each.made }]);
  // Choosing a table settles the clash, even when it is the original T1. A note says nothing about
  // the table, so T3 stands and one operation is still waiting.
  expect(tablet.status().pending).toBe(each.made === 'T3' ? 1 : 0);
});

test('guests arrive whose other change was refused, and that notice closed: staff hear of the refusal again', async () => {
  const { tablet, book, stored, table, restaurantId } = await setUp();
  await book({ guest_name: 'Zed', table_id: table('T1') });
  await book({ table_id: table('T2') });
  await tablet.sync();
  // Ada was booked second but comes first in `stored()`.
  const [ada] = (await stored()) as [Booking];
  await tablet.edit(ada, { table_id: table('T1') });
  await tablet.sync();
  await tablet.app.dismissReservationSyncError(restaurantId);
  expect(tablet.status()).toMatchObject({ error: expect.stringContaining('reserved'), errorDismissed: true });
  await tablet.seat(ada.id);
  await tablet.sync();
  // The arrival waits behind the refused move to T1, which makes two. The refusal must be unread
  // again, or staff would not learn why the arrival is held up.
  expect(tablet.status()).toMatchObject({ pending: 2, errorDismissed: false });
});

test.each(['arrival', 'booking', 'change'])(
  'a refused %s that staff correct with another table is sent by itself, and tells the other screens only while it is refused',
  async (refused) => {
    const restaurant = await setUp();
    const { tablet, book, stored, table, restaurantId } = restaurant;
    const { app, device } = tablet;
    // Puts diners with a draft order at a table, so that a booked party cannot be seated there.
    const dineAt = async (name: string) => (await seatTable(restaurant, device.register, name)).addDraft();
    await dineAt('T2');
    if (refused === 'arrival') await dineAt('T1');
    else await book({ guest_name: 'Zed', table_id: table('T1') });
    onTestFinished(app.watchReservationRefusals(restaurantId));
    // For an arrival, T1 has diners; otherwise Zed has it booked. A refused change needs a booking
    // the backend already accepted, so that one starts at T9 and asks for T1 afterwards.
    let booking = await book({ table_id: table(refused === 'change' ? 'T9' : 'T1') });
    if (refused === 'change') {
      await tablet.sync();
      booking = await tablet.edit((await stored())[0]!, { table_id: table('T1'), notes: 'Pram' });
      await tablet.sync();
    }
    await tablet.seat(booking.id);
    await tablet.sync();
    await expect
      .poll(app.noticeStore.get)
      .toMatchObject([{ message: expect.stringMatching(/^Ada Byron: /) }]);

    // T2 has diners as well, so the first correction is refused too, as the check at the top of
    // the second round shows. T3 is free and lets everything through.
    for (const name of ['T2', 'T3']) {
      expect(tablet.status().error).not.toBe('');
      const shown = (await app.cachedRows(restaurantId)).find(({ sync_state }) => sync_state);
      await tablet.edit(shown!, { table_id: table(name) });
      await tablet.sync();
    }
    expect(tablet.status().pending).toBe(0);
    expect(app.noticeStore.get()).toEqual([]);
    // The note was queued in the same edit as the refused table. Correcting the table must not
    // lose it.
    const notes = refused === 'change' ? 'Pram' : '';
    expect((await stored())[0]).toMatchObject({
      guest_name: 'Ada Byron',
      status: 'seated',
      table_name: 'T3',
      notes,
    });
  },
);

test('one of several bookings whose new tables were refused together gets another by itself', async () => {
  const { tablet, book, stored, table, sql, restaurantId } = await setUp();
  const { app } = tablet;
  for (const guest_name of ['Ada', 'Bo']) await book({ guest_name });
  await tablet.sync();
  // Clears the tables behind the tablet's back, so both bookings start without one. The reload
  // below lets the tablet learn of it before it assigns any.
  await sql('update restaurant_reservations set table_id = null where restaurant_id = $1', [restaurantId]);
  await tablet.reload();
  const tableNames = async () => (await stored()).map(({ table_name }) => table_name);
  // Names are paired with the stored bookings by position: the first goes to Ada, the second to
  // Bo. Ada's updated copy is returned for a later edit.
  const assign = async (...names: string[]) => {
    const bookings = await stored();
    const assignments = names.map((name, place) => ({
      reservationId: bookings[place]!.id,
      tableId: table(name),
      oversized: false,
    }));
    const [ada] = await app.applyAssignments(restaurantId, assignments);
    await tablet.sync();
    return ada as Booking;
  };
  // Both are given T1 at the same time of day, and neither gets it.
  const ada = await assign('T1', 'T1');
  expect(await tableNames()).toEqual(['', '']);
  await tablet.edit(ada, { table_id: table('T2') });
  await tablet.sync();
  expect(await tableNames()).toEqual(['T2', '']);
  expect(tablet.status()).toMatchObject({ pending: 1, guestName: 'Bo' });
  // Ada has moved to T2, so nobody competes for T1 any longer and a plain retry is enough for Bo.
  await app.syncReservations(restaurantId, true);
  expect(await tableNames()).toEqual(['T2', 'T1']);
});

test('the worker backs off while the backend fails, and rests once it is stopped', async () => {
  const { tablet, book, restaurantId } = await setUp();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const startedAt = Date.now();
  const triedAt: number[] = [];
  tablet.device.onRequests(OPERATION, () => triedAt.push((Date.now() - startedAt) / 1000));
  // A 502 counts as the backend being out of reach: `attempt` answers null, `flush` stops, and the
  // operation stays queued without an error.
  tablet.device.failRequests('', new Response('Bad gateway', { status: 502 }));
  const stop = tablet.app.startReservationSync(restaurantId);
  await book();
  await vi.advanceTimersByTimeAsync(190_000);
  // Returning to the foreground at 190 seconds must cause a try at once, well before the next one
  // due at 242.
  tablet.device.setAppState('background');
  tablet.device.setAppState('active');
  await vi.advanceTimersByTimeAsync(1_000);
  stop();
  await vi.advanceTimersByTimeAsync(190_000);
  // The waits double from 2 to 32 seconds and then stay at 60: 62 + 60 = 122, and 122 + 60 = 182.
  // The last entry is the return to the foreground, and the 190 seconds after `stop()` add none.
  expect(triedAt.map(Math.round)).toEqual([0, 2, 6, 14, 30, 62, 122, 182, 190]);
  expect(tablet.status()).toMatchObject({ pending: 1, error: '' });
});

test('a month too large for the small store, or an unreadable one, loses no queued change', async () => {
  const { tablet, book, restaurantId } = await setUp();
  const rows = Array.from({ length: 5000 }, (_, index) => bookingOf(`booking-${index}`));
  await tablet.app.saveWindowCache(restaurantId, { from: DAY, to: DAY, rows });
  tablet.device.online.set(false);
  await book({ notes: 'x'.repeat(1_000_000) });
  // Neither the 5000 rows nor the note of a million characters may end up in the small key-value
  // store.
  expect([...tablet.device.keyValue.values()].join('').length).toBeLessThan(100_000);

  await tablet.restart();
  // The 5000 cached rows and the booking still in the journal.
  expect(await tablet.app.cachedRows(restaurantId)).toHaveLength(5001);

  // This parses as JSON, but its row has no fields. The damage is to the window cache alone, so
  // the journal under its own key must still load.
  await tablet.app.largeValues.setItem(storageKey(restaurantId, 'window'), '{"rows":[{}]}');
  await tablet.restart();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  await book();
  // The device is still offline, so the large booking from before the damage and the new one are
  // both waiting.
  expect(tablet.status().pending).toBe(2);
});

test('an unreadable journal is put aside untouched, and a rejected token refuses no booking', async () => {
  const { tablet, book, restaurantId } = await setUp();
  const key = storageKey(restaurantId, 'outbox');
  // Cut off in the middle, so it cannot be parsed. The restart makes the app meet it on opening.
  await tablet.app.largeValues.setItem(key, '{"operations":[');
  await tablet.restart();
  const refusal = Response.json({ code: 'PGRST301', message: 'JWT expired' }, { status: 401 });
  tablet.device.failRequests(OPERATION, refusal);
  await book();
  await tablet.sync();
  // A 401 says nothing about the booking itself, so the operation stays queued with no refusal for
  // staff to answer.
  expect(tablet.status()).toMatchObject({ pending: 1, error: '' });
  expect(await tablet.app.largeValues.getItem(`${key}.unreadable`)).toBe('{"operations":[');
});

test('a journal that cannot be read at first opens, with all that it holds, as soon as it can', async () => {
  const { tablet, book, restaurantId } = await setUp();
  tablet.device.online.set(false);
  await book();
  // Fails a single time, so the first attempt to open storage after the restart throws and a later
  // one can succeed.
  vi.spyOn(tablet.device, 'databasePath').mockImplementationOnce(() => {
    throw new Error('database is locked');
  });
  await tablet.restart();
  await expect(tablet.app.cachedRows(restaurantId)).rejects.toThrow('locked');
  await book({ time: '20:00' });
  // Two rows show that the earlier booking was loaded before the new one was written. Had the
  // failed read passed for an empty journal, the new write would have replaced it.
  expect(await tablet.app.cachedRows(restaurantId)).toHaveLength(2);
});

test('a loaded window supersedes only what it could have known, and a failed write changes nothing', async () => {
  const write = vi.fn(async () => {});
  const journal = new ReservationJournal({ write, send: async () => [], changed() {} });
  const later = { updated_at: `${DAY}T10:05:00Z` };
  const held = [bookingOf('same'), bookingOf('deleted'), bookingOf('newer', later)];
  const remember = (...rows: Booking[]) => journal.remember(indexById(rows));
  await remember(...held, bookingOf('outside', { date: '2026-07-01' }));
  // Commits replace the state instead of altering it, so this array remains a snapshot. `observe`
  // looks rows up in it by object identity.
  const knownBefore = journal.state.confirmed;
  await remember(bookingOf('during'));
  // "same" is no newer than its loaded copy and goes; "deleted" was held before and is absent, so
  // it goes too. "newer" is later than its copy, "outside" is beyond the window and "during" was
  // confirmed after the snapshot, so these stay.
  await journal.observe([bookingOf('same'), bookingOf('newer')], { from: DAY, to: DAY }, knownBefore);

  // `commit` assigns the new state after the write resolves. The rejected write therefore leaves
  // "newer" in place, although the feed reported it deleted.
  write.mockRejectedValueOnce(new Error('Disk full'));
  await expect(journal.remember(new Map([['newer', null]]))).rejects.toThrow('Disk full');
  expect(journal.state.confirmed.map(({ id }) => id)).toEqual(['newer', 'outside', 'during']);
});
