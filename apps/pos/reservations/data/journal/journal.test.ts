import { seatTable } from '@backend/testing/seatedTables';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { AdminContext } from '@/app/session/model/account';
import { indexById } from '@/lib/collections';
import type { Booking } from '../../model/booking';
import { bookingOf, DAY, draftOf } from '../../testing/bookingFixtures';
import { bookingTablet, unbookedRestaurant } from '../../testing/bookingTablet';
import { storageKey } from '../storageKey';
import { ReservationJournal } from './ReservationJournal';

const OPERATION = 'apply_pos_reservation_operation';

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

  await tablet.restart();
  expect(await tablet.app.cachedRows(restaurantId)).toMatchObject([
    { notes: 'Window', sync_state: 'pending' },
  ]);
  tablet.device.online.set(true);
  tablet.device.answersToLose.push(OPERATION);
  await tablet.sync();

  const rows = await stored();
  expect(rows).toMatchObject([
    { notes: 'Window', allergies: 'Nuts', table_name: 'T9', customer_id: expect.any(String) },
  ]);
  expect(await tablet.app.cachedRows(restaurantId)).toMatchObject([{ id: rows[0]?.id }]);

  // A screen that still holds the local copy can go on editing it.
  await tablet.edit(last, { time: '20:00' });
  await tablet.sync();
  expect(await stored()).toMatchObject([{ time: '20:00:00' }]);
  expect(tablet.status().pending).toBe(0);
});

test('guests who were seated offline have their table, though whoever seated them has left the team since', async () => {
  const { tablet, book, stored, table, sql } = await setUp();
  await book({ time: '12:30', table_id: table('T1') });
  await tablet.sync();
  tablet.device.online.set(false);
  await tablet.seat((await stored())[0]!.id);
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
  await tablet.edit(await book({ guest_name: 'B', table_id: table('T1') }), { notes: 'Held' });
  await book({ guest_name: 'C' });
  tablet.device.online.set(true);
  await tablet.sync();
  expect(await names()).toEqual(['A', 'C']);
  const shown = await tablet.app.cachedRows(restaurantId);
  expect(shown.find(({ guest_name }) => guest_name === 'B')).toMatchObject({
    notes: 'Held',
    sync_state: 'blocked',
  });

  await tablet.app.dismissReservationSyncError(restaurantId);
  await tablet.restart();
  const journal = await tablet.app.journalFor(restaurantId);
  expect(tablet.status()).toMatchObject({
    pending: 2,
    guestName: 'B',
    error: 'This table is already reserved at that time.',
    errorDismissed: true,
  });
  await expect(journal.discard(journal.state.operations[1]?.id ?? '')).rejects.toThrow('Wait for');

  await sql(`delete from restaurant_reservations where restaurant_id = $1 and guest_name = 'A'`, [
    restaurantId,
  ]);
  // Also while a pass is under way that tries nothing again.
  await Promise.all([false, true].map((retry) => tablet.app.syncReservations(restaurantId, retry)));
  expect(await stored()).toMatchObject([{ guest_name: 'B', notes: 'Held' }, { guest_name: 'C' }]);

  for (const guest_name of ['D', 'F']) await book({ guest_name, table_id: table('T9'), party_size: 5 });
  await tablet.sync();
  // The news of one guest that staff have closed hides no other's.
  for (const shown of [
    { guestName: 'D', errorDismissed: false },
    { guestName: 'F', errorDismissed: false },
    { guestName: 'D', errorDismissed: true },
  ]) {
    expect(tablet.status()).toMatchObject(shown);
    await tablet.app.dismissReservationSyncError(restaurantId);
  }
  tablet.device.online.set(false);
  await book({ guest_name: 'E' });
  await journal.discard(tablet.status().firstId);
  tablet.device.online.set(true);
  await tablet.sync();
  expect(await names()).toEqual(['B', 'C', 'E']);
  // Staff have given up one booking, and not the other that was refused with it.
  expect(tablet.status()).toMatchObject({ pending: 1, guestName: 'F' });
});

test('staff who have closed the news of a refusal read it again once a later change of the booking waits behind it', async () => {
  const restaurant = await setUp();
  const { tablet, book, stored, table, restaurantId } = restaurant;
  await book({ table_id: table('T1') });
  await tablet.sync();
  const [booking] = (await stored()) as [Booking];
  const other = await bookingTablet(restaurant);
  await other.edit(booking, { party_size: 1 });
  await other.sync();

  const changed = await tablet.edit(booking, { time: '19:30' });
  await tablet.sync();
  await tablet.app.dismissReservationSyncError(restaurantId);
  expect(tablet.status()).toMatchObject({ pending: 1, errorDismissed: true });

  await tablet.edit(changed, { date: '2026-06-13' });
  await tablet.sync();
  expect(await stored()).toMatchObject([{ date: booking.date }]);
  expect(tablet.status()).toMatchObject({ pending: 2, errorDismissed: false });
  await tablet.restart();
  await tablet.app.dismissReservationSyncError(restaurantId);
  expect(tablet.status().errorDismissed).toBe(true);
  await tablet.app.insistOnRefused(restaurantId);
  expect(await stored()).toMatchObject([{ date: '2026-06-13', time: '19:30:00' }]);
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
  await other.edit(booking, { allergies: 'Peanuts', party_size: 4 });
  await other.sync();

  tablet.device.online.set(false);
  const moved = await tablet.edit(await tablet.seat(booking.id), { table_id: table('T2') });
  if (each.edit === 'queued') await tablet.edit(moved, each.change);
  tablet.device.online.set(true);
  await tablet.sync();
  if (each.edit !== 'queued') await tablet.edit(moved, each.change);
  await tablet.sync();

  const own = each.isRefused ? {} : each.change;
  expect(await stored()).toMatchObject([{ table_name: 'T2', allergies: 'Peanuts', party_size: 4, ...own }]);
  expect(tablet.status().error).toBe(each.isRefused ? 'This reservation was changed on another device.' : '');
});

test.each([
  { edit: 'party size', error: '' },
  { edit: 'table', error: 'This reservation was changed on another device.' },
])(
  'an offline arrival and change of $edit keep the table that another tablet chose',
  async ({ edit, error }) => {
    const restaurant = await setUp();
    const { tablet, book, stored, table } = restaurant;
    await book({ table_id: table('T1') });
    await tablet.sync();
    const [booking] = (await stored()) as [Booking];
    const other = await bookingTablet(restaurant);
    await other.edit(booking, { table_id: table('T3') });
    await other.sync();

    tablet.device.online.set(false);
    const change = edit === 'table' ? { table_id: table('T2') } : { party_size: 3 };
    await tablet.edit(await tablet.seat(booking.id), change);
    tablet.device.online.set(true);
    await tablet.sync();
    expect(await stored()).toMatchObject([{ table_name: 'T3', party_size: error ? 2 : 3 }]);
    expect(tablet.status().error).toBe(error);
  },
);

test('a table assigned offline replaces none that another tablet chose meanwhile, and holds back no other', async () => {
  const restaurant = await setUp();
  const { tablet, book, stored, table, sql, restaurantId } = restaurant;
  const { app } = tablet;
  for (const guest_name of ['Ada', 'Bo', 'Cy']) await book({ guest_name });
  await tablet.sync();
  await sql('update restaurant_reservations set table_id = null where restaurant_id = $1', [restaurantId]);
  const bookings = await stored();
  const other = await bookingTablet(restaurant);
  for (const [place, name] of ['T3', null, 'T4'].entries())
    if (name) await other.edit(bookings[place] as Booking, { table_id: table(name) });
  await other.sync();

  onTestFinished(app.watchReservationRefusals(restaurantId));
  const assignments = ['T1', 'T9', 'T2'].map((name, place) => ({
    reservationId: bookings[place]?.id ?? '',
    tableId: table(name),
    oversized: false,
  }));
  await app.applyAssignments(restaurantId, assignments, indexById(bookings));
  await tablet.sync();
  expect((await stored()).map(({ table_name }) => table_name)).toEqual(['T3', 'T9', 'T4']);
  expect(tablet.status()).toMatchObject({ pending: 2, guestName: 'Ada' });
  await expect
    .poll(app.noticeStore.get)
    .toMatchObject([{ message: expect.stringMatching(/^Cy: .* One more change was refused too\.$/) }]);

  // Staff who insist have read of one guest, and overrule the other tablet for that one alone.
  await app.insistOnRefused(restaurantId);
  expect((await stored()).map(({ table_name }) => table_name)).toEqual(['T1', 'T9', 'T4']);
  expect(tablet.status()).toMatchObject({ pending: 1, guestName: 'Cy' });
});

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
    was: 'waitlist',
    theirs: { status: 'confirmed', table: 'T3' },
    own: { status: 'confirmed' },
    made: { status: 'confirmed', table_name: 'T3' },
    agree: true,
  },
  {
    was: 'no-show',
    theirs: { status: 'confirmed', table: 'T3' },
    own: { status: 'confirmed', table: 'T2' },
    made: { status: 'confirmed', table_name: 'T3' },
    agree: true,
  },
  { theirs: { notes: 'Pram' }, own: { notes: 'Cake' }, made: { notes: 'Cake' } },
  { theirs: { allergies: 'Nuts' }, own: { allergies: 'Milk' }, made: { allergies: 'Nuts, Milk' } },
  { theirs: { table: 'T3' }, own: { party_size: 1 }, made: { table_name: 'T3', party_size: 1 } },
  {
    theirs: { table: 'T3', time: '20:00' },
    own: { table: 'T2' },
    made: { table_name: 'T2', time: '20:00:00' },
  },
  {
    was: 'waitlist',
    theirs: { status: 'confirmed', table: 'T3' },
    own: { notes: 'Pram' },
    made: { status: 'confirmed', table_name: 'T3', notes: 'Pram' },
    agree: true,
  },
  {
    theirs: 'arrival',
    own: { table: 'T2', notes: 'Pram' },
    made: { table_name: 'T1', notes: 'Pram' },
    told: 'Arrived',
  },
  { theirs: 'arrival', own: { status: 'cancelled' }, made: { status: 'seated' }, told: 'Arrived' },
  {
    theirs: 'arrival',
    own: { party_size: 9 },
    made: { status: 'seated', table_name: 'T1' },
    told: 'Arrived',
  },
  {
    theirs: { status: 'cancelled' },
    own: { time: '20:00' },
    made: { status: 'cancelled' },
    told: 'Cancelled',
  },
  { theirs: 'departure', own: { status: 'confirmed' }, made: { status: 'completed' }, told: 'Completed' },
] as const)('$own is made after another tablet’s $theirs, if need be once staff insist', async (each) => {
  const { theirs, own, made } = each;
  const restaurant = await setUp();
  const { tablet, book, stored, table, restaurantId, sql } = restaurant;
  const changeOf = ({ table: name, ...change }: { table?: string }) => ({
    ...change,
    ...(name && { table_id: table(name) }),
  });
  await book('was' in each ? { status: each.was } : { table_id: table('T1') });
  await tablet.sync();
  const other = await bookingTablet(restaurant);
  const arrive = async () => {
    await other.seat((await stored())[0]!.id);
    await other.sync();
  };
  if (theirs === 'departure') await arrive();
  const [booking] = (await stored()) as [Booking];
  if (theirs === 'arrival') await arrive();
  else if (theirs === 'departure')
    await sql('update table_sessions set ended_at = started_at where reservation_id = $1', [booking.id]);
  else await other.edit(booking, changeOf(theirs));
  await other.sync();

  await tablet.edit(booking, changeOf(own));
  await tablet.sync();
  expect(tablet.status().error).toBe(
    'agree' in each ? '' : 'This reservation was changed on another device.',
  );
  if (!('agree' in each)) await tablet.app.insistOnRefused(restaurantId);
  expect(tablet.status()).toMatchObject({ pending: 0, error: '' });
  expect(await stored()).toMatchObject([made]);
  const told = 'told' in each ? [{ title: `Already marked “${each.told}”` }] : [];
  expect(tablet.app.noticeStore.get()).toMatchObject(told);
});

test.each([
  { theirs: { table: 'T3' }, seatedAt: 'T3' },
  { theirs: { status: 'no-show' }, seatedAt: 'T9' },
] as const)('guests are seated after another tablet’s $theirs, and staff hear where', async (each) => {
  const { theirs, seatedAt } = each;
  const restaurant = await setUp();
  const { tablet, book, stored, table } = restaurant;
  for (const name of ['T1', 'T2']) await book({ guest_name: name, table_id: table(name) });
  await tablet.sync();
  const [moved, kept] = (await stored()) as [Booking, Booking];
  const other = await bookingTablet(restaurant);
  await other.edit(moved, theirs.table ? { table_id: table(theirs.table) } : theirs);
  await other.sync();

  for (const { id } of [kept, moved]) await tablet.seat(id);
  await tablet.sync();
  expect(await stored()).toMatchObject([{ status: 'seated', table_name: seatedAt }, { status: 'seated' }]);
  expect(tablet.app.noticeStore.get()).toMatchObject([{ title: `Seated at ${seatedAt}, not T1` }]);
});

test('staff hear that a booking got no table, because another device has taken the last', async () => {
  const { tablet, book, stored } = await setUp();
  // One table alone seats so many.
  await book({ guest_name: 'Ada', party_size: 10 });
  await tablet.sync();
  expect(tablet.app.noticeStore.get()).toEqual([]);

  await book({ guest_name: 'Zed', party_size: 10 });
  await tablet.sync();
  expect(await stored()).toMatchObject([{ table_id: expect.any(String) }, { table_id: null }]);
  expect(tablet.app.noticeStore.get()).toMatchObject([{ title: 'No table for Zed' }]);
});

test('staff hear that a booking has lost its table with another time, but not that they took it away', async () => {
  const restaurant = await setUp();
  const { tablet, book, stored, table } = restaurant;
  await book({ guest_name: 'Ada', table_id: table('T1') });
  await book({ guest_name: 'Zed', table_id: table('T2') });
  await tablet.sync();
  const [ada, zed] = (await stored()) as [Booking, Booking];
  const other = await bookingTablet(restaurant);
  await other.edit(zed, { notes: 'Window' });
  await other.sync();
  await tablet.edit(ada, { table_id: null });
  await tablet.edit(zed, { table_id: null, time: '20:15' });
  await tablet.sync();
  expect(tablet.app.noticeStore.get()).toMatchObject([{ title: 'No table for Zed' }]);
});

test.each(['arrival', 'booking'])(
  'a refused %s goes through once its table has been changed',
  async (refused) => {
    const restaurant = await setUp();
    const { tablet, book, stored, table, restaurantId } = restaurant;
    const { app, device } = tablet;
    const dineAt = async (name: string) => (await seatTable(restaurant, device.register, name)).addDraft();
    await dineAt('T2');
    if (refused === 'arrival') await dineAt('T1');
    else await book({ guest_name: 'Zed', table_id: table('T1') });
    onTestFinished(app.watchReservationRefusals(restaurantId));
    await tablet.seat((await book({ table_id: table('T1') })).id);
    await tablet.sync();
    await expect
      .poll(app.noticeStore.get)
      .toMatchObject([{ message: expect.stringMatching(/^Ada Byron: /) }]);

    for (const name of ['T2', 'T3']) {
      expect(tablet.status().error).not.toBe('');
      const shown = (await app.cachedRows(restaurantId)).find(({ sync_state }) => sync_state);
      await tablet.edit(shown!, { table_id: table(name) });
      await tablet.sync();
      await app.syncReservations(restaurantId, true);
    }
    expect(tablet.status().pending).toBe(0);
    expect((await stored())[0]).toMatchObject({
      guest_name: 'Ada Byron',
      status: 'seated',
      table_name: 'T3',
    });
  },
);

test('the worker backs off while the backend fails, and rests once it is stopped', async () => {
  const { tablet, book, restaurantId } = await setUp();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const startedAt = Date.now();
  const triedAt: number[] = [];
  tablet.device.fetch = async (url) => {
    if (url.includes(OPERATION)) triedAt.push((Date.now() - startedAt) / 1000);
    return new Response('Bad gateway', { status: 502 });
  };
  const stop = tablet.app.startReservationSync(restaurantId);
  await book();
  await vi.advanceTimersByTimeAsync(190_000);
  tablet.device.setAppState('background');
  tablet.device.setAppState('active');
  await vi.advanceTimersByTimeAsync(1_000);
  stop();
  await vi.advanceTimersByTimeAsync(190_000);
  expect(triedAt.map(Math.round)).toEqual([0, 2, 6, 14, 30, 62, 122, 182, 190]);
  expect(tablet.status()).toMatchObject({ pending: 1, error: '' });
});

test('bookings that a sign-out overtakes wait for their own account to come back', async () => {
  const { tablet, book, restaurantId, stored } = await setUp();
  tablet.device.online.set(false);
  for (const time of ['18:00', '19:00', '20:00']) await book({ time });
  const stop = tablet.app.startReservationSync(restaurantId);
  tablet.device.fetch = async (url, init) => {
    if (url.includes(OPERATION)) stop();
    return fetch(url, init);
  };
  tablet.device.online.set(true);
  await tablet.sync();
  expect([await stored(), tablet.status()]).toMatchObject([[{ time: '18:00:00' }], { pending: 2 }]);
});

test('a booking taken offline is sent although the tablet has moved to another location since', async () => {
  const { tablet, book, restaurantId, stored, api } = await setUp();
  const { patchSession } = await import('@/app/session/data/sessionStore');
  patchSession(await api<AdminContext>('/api/pos-auth/context'));
  const leave = tablet.app.startReservationSync(restaurantId);
  tablet.device.online.set(false);
  await book();
  await tablet.sync();
  leave();
  tablet.device.online.set(true);
  onTestFinished(tablet.app.startReservationSync('another-location'));
  await expect.poll(stored, { timeout: 10_000 }).toHaveLength(1);
});

test('news of a booking waits at its own location while the tablet is at another', async () => {
  const { tablet, book } = await setUp();
  for (const guest_name of ['Ada', 'Zed']) await book({ guest_name, party_size: 10 });
  const { patchSession } = await import('@/app/session/data/sessionStore');
  patchSession({ selectedRestaurant: null });
  await tablet.sync();
  expect(tablet.app.noticeStore.get()).toEqual([]);
  await expect
    .poll(() => tablet.device.keyValue.get('korvel.lasting-notices.v1'))
    .toContain('No table for Zed');
});

test('a month too large for the small store, or an unreadable one, loses no queued change', async () => {
  const { tablet, book, restaurantId } = await setUp();
  const rows = Array.from({ length: 5000 }, (_, index) => bookingOf(`booking-${index}`));
  await tablet.app.saveWindowCache(restaurantId, { from: DAY, to: DAY, rows });
  tablet.device.online.set(false);
  await book({ notes: 'x'.repeat(1_000_000) });
  expect([...tablet.device.keyValue.values()].join('').length).toBeLessThan(100_000);

  await tablet.restart();
  expect(await tablet.app.cachedRows(restaurantId)).toHaveLength(5001);

  await tablet.app.largeValues.setItem(storageKey(restaurantId, 'window'), '{"rows":[{}]}');
  await tablet.restart();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  await book();
  expect(tablet.status().pending).toBe(2);
});

test('an unreadable journal is put aside untouched, and a rejected token refuses no booking', async () => {
  const { tablet, book, restaurantId } = await setUp();
  const key = storageKey(restaurantId, 'outbox');
  await tablet.app.largeValues.setItem(key, '{"operations":[');
  await tablet.restart();
  tablet.device.fetch = async (url, init) =>
    url.includes('apply_pos_reservation_operation')
      ? Response.json({ code: 'PGRST301', message: 'JWT expired' }, { status: 401 })
      : fetch(url, init);
  await book();
  await tablet.sync();
  expect(tablet.status()).toMatchObject({ pending: 1, error: '' });
  expect(await tablet.app.largeValues.getItem(`${key}.unreadable`)).toBe('{"operations":[');
});

test('a journal that cannot be read at first opens, with all that it holds, as soon as it can', async () => {
  const { tablet, book, restaurantId } = await setUp();
  tablet.device.online.set(false);
  await book();
  const { keyValue } = tablet.device;
  vi.spyOn(keyValue, 'get').mockImplementationOnce(() => {
    throw new Error('database is locked');
  });
  await tablet.restart();
  await expect(tablet.app.cachedRows(restaurantId)).rejects.toThrow('locked');
  await book({ time: '20:00' });
  expect(await tablet.app.cachedRows(restaurantId)).toHaveLength(2);
});

test('a burst of changes in the feed, as when a room is renamed, takes one write, so that no save waits for it', async () => {
  const write = vi.fn(async () => {});
  const journal = new ReservationJournal({ write, send: async () => [], changed() {} });
  const rows = ['a', 'b', 'c'].map((id) => bookingOf(id));
  await Promise.all([...rows.map((row) => journal.remember(row)), journal.forget('b')]);
  expect(journal.state.confirmed.map(({ id }) => id)).toEqual(['a', 'c']);
  expect(write).toHaveBeenCalledOnce();
});

test('a loaded window supersedes only what it could have known, and a failed write changes nothing', async () => {
  const write = vi.fn(async () => {});
  const journal = new ReservationJournal({ write, send: async () => [], changed() {} });
  const later = { updated_at: `${DAY}T10:05:00Z` };
  const held = [bookingOf('same'), bookingOf('deleted'), bookingOf('newer', later)];
  for (const row of [...held, bookingOf('outside', { date: '2026-07-01' })]) await journal.remember(row);
  const knownBefore = journal.state.confirmed;
  await journal.remember(bookingOf('during'));
  await journal.observe([bookingOf('same'), bookingOf('newer')], { from: DAY, to: DAY }, knownBefore);

  write.mockRejectedValueOnce(new Error('Disk full'));
  await expect(journal.forget('newer')).rejects.toThrow('Disk full');
  expect(journal.state.confirmed.map(({ id }) => id)).toEqual(['newer', 'outside', 'during']);
});
