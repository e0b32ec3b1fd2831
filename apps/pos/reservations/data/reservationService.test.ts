/*
 * Runs the reservation service, cache and journal together on a test tablet, against a restaurant
 * with a real database behind it. Each test sets up its own restaurant and tablet, and most of
 * them then cut the network or make storage fail. `tablet.app` holds the functions under test, and
 * `tablet.device` the switches for network and storage. Order matters throughout: what the tablet
 * read or saved before an outage decides what it can answer during one.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { DAY, draftOf } from '../testing/bookingFixtures';
import { bookingTablet, NOON, neverAborted, unbookedRestaurant } from '../testing/bookingTablet';
import { storageKey } from './storageKey';

test('the backend and the device give the same reason for every table', async () => {
  const restaurant = await unbookedRestaurant();
  const { restaurantId, table, seeded, sql } = restaurant;
  const experiences = seeded.reservations.experienceIds;
  // Limits one experience to a single room and gives it a buffer, so that both rules have a part
  // in the comparison. It comes before the tablet is made, so that the tablet never caches the
  // older settings.
  await sql(
    'update reservation_experiences set room_ids = array[$2::uuid], buffer_before = 15 where id = $1',
    [experiences['Late supper'], seeded.floor.rooms[0]?.id],
  );
  const tablet = await bookingTablet(restaurant);
  const { app, device } = tablet;
  // A stay from 23:30 that lasts over half an hour runs into the next date, which tests the reach
  // over midnight.
  for (const time of ['18:00', '23:30']) {
    const fields = { time, table_id: table('T1'), experience_id: experiences['All-day dining'] };
    await app.saveBooking(restaurantId, draftOf(fields));
  }
  // The service marks tables of unsent bookings as occupied whatever the backend says. Only once
  // they are sent does the online answer show the backend's own reasoning.
  await tablet.sync();

  // The times lie close together around the two bookings, to catch a difference at the edges of a
  // stay. The last two dates are those on which the clocks change in London, where a stay from
  // 00:30 can run across the change.
  const moments = [
    ...['16:15', '16:30', '18:00', '19:30', '19:45', '22:00', '22:15'].map((time) => ({ date: DAY, time })),
    ...['00:30', '01:15'].map((time) => ({ date: '2026-06-13', time })),
    ...['2026-03-29', '2026-10-25'].map((date) => ({ date, time: '00:30' })),
  ];
  const drafts = [null, ...Object.values(experiences)].flatMap((experience_id) =>
    moments.map((moment) => draftOf({ ...moment, experience_id, party_size: 4 })),
  );
  const ask = () => Promise.all(drafts.map((draft) => app.availability(restaurantId, draft)));
  const online = await ask();
  device.online.set(false);
  const reasons = (answers: typeof online) =>
    answers.map((rows) => rows.map(({ name, reason }) => [name, reason]));
  expect(reasons(await ask())).toEqual(reasons(online));
  // Two lists that gave one and the same reason throughout would be equal too. Six different
  // values show that the drafts reach many of the rules.
  expect(new Set(online.flat().map(({ reason }) => reason)).size).toBe(6);
});

test('reads fall back on what the device has, and count its unsent changes', async () => {
  const restaurant = await unbookedRestaurant();
  const { restaurantId, table, seeded } = restaurant;
  const tablet = await bookingTablet(restaurant);
  const { app, device } = tablet;
  const search = (text: string) => app.findGuests(restaurantId, text, neverAborted);
  // The brackets and the comma are dropped before the search, which leaves `+447400123401`.
  expect(await search('(+447400123401),')).toMatchObject([{ full_name: 'Noah Patel' }]);

  device.online.set(false);
  const experience_id = seeded.reservations.experienceIds['All-day dining'];
  const draft = draftOf({ table_id: table('P6'), party_size: 10, experience_id, customer_id: 'ada' });
  const { id } = await app.saveBooking(restaurantId, draft);
  const reasonFor = async (ownId?: string) =>
    (await app.availability(restaurantId, draft, ownId)).find(({ name }) => name === 'P6')?.reason;
  // The unsent booking takes P6 from others, but not from itself when its own id is passed.
  expect([await reasonFor(), await reasonFor(id)]).toEqual(['Table is occupied', null]);
  const times = await app.availableTimes(restaurantId, draft, null, neverAborted);
  // A start between these two would overlap the unsent booking. The filter keeps the check to the
  // hours around it.
  expect(times.filter((time) => time > '17:00' && time < '21:00')).toEqual(['17:15', '20:45']);
  // No table takes 40 guests, so the only time offered is the booking's own, which it may keep
  // while its date and party stay the same.
  const outgrown = await app.saveBooking(restaurantId, draftOf({ party_size: 40, experience_id }));
  expect(await app.availableTimes(restaurantId, outgrown, outgrown.id, neverAborted)).toEqual([
    outgrown.time,
  ]);
  // Offline, guests are found among the cached bookings, and the unsent one carries the customer
  // id `ada`.
  expect(await search('byron')).toMatchObject([{ id: 'ada' }]);
  expect((await app.loadService(restaurantId, neverAborted)).timezone).toBe('Europe/London');

  // The same settings were served from the cache a line earlier. With `noFallback` set, the
  // failure must come through instead.
  await expect(app.loadService(restaurantId, neverAborted, true)).rejects.toThrow();
  await expect(app.loadWindow(restaurantId, '2026-07-01', '2026-07-02', neverAborted)).rejects.toThrow(
    'Only previously loaded dates',
  );
  await expect(app.walkInOptions(restaurantId, draft, undefined, null, neverAborted)).rejects.toThrow();
  await expect(tablet.seat('unknown')).rejects.toThrow('Reload this reservation');
  // Only the two saved bookings are pending, so the refused seating has left nothing in the
  // journal.
  expect(tablet.status().pending).toBe(2);
});

test('a till that knows it is offline waits for no answer to offer a caller times', async () => {
  const restaurant = await unbookedRestaurant();
  const { restaurantId, seeded } = restaurant;
  const { app, device } = await bookingTablet(restaurant);
  device.online.set(false);
  // The test waits until the tablet has noticed the outage, and only then records requests. Before
  // that, a request would be tried and would be no fault.
  onTestFinished(app.subscribePosConnection(() => {}));
  await expect.poll(app.isPosOffline).toBe(true);

  // The tablet has its wifi, and the restaurant no internet: a request hangs for ten seconds.
  const asked = device.recordRequests('/rest/');
  // This promise never settles, so a read that waited for a request would hang until the test
  // timed out.
  device.beforeRequests('', () => new Promise(() => {}));
  const draft = draftOf({ experience_id: seeded.reservations.experienceIds['All-day dining'] });
  expect(await app.availableTimes(restaurantId, draft, null, neverAborted)).toContain('19:00');
  expect(await app.findGuests(restaurantId, '+447400123401', neverAborted)).toEqual([]);
  expect(asked).toEqual([]);
});

test('a tablet that shows another month when the network goes still knows tonight’s guests', async () => {
  // The cache keeps the window that holds today, so the date must be fixed. Only `Date` is faked,
  // and real timers go on running for requests and storage.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(NOON) });
  onTestFinished(() => void vi.useRealTimers());
  const restaurant = await unbookedRestaurant();
  const { restaurantId } = restaurant;
  const tablet = await bookingTablet(restaurant);
  const load = async (from: string, to: string) =>
    (await tablet.app.loadWindow(restaurantId, from, to, neverAborted)).rows.map(({ date }) => date);
  for (const date of [DAY, '2026-07-20']) await tablet.app.saveBooking(restaurantId, draftOf({ date }));
  await tablet.sync();
  await load(DAY, '2026-07-13');
  // This window does not hold today, so it does not replace the stored one. Its rows stay in
  // memory only, which is enough to seat the later guest offline.
  const [later] = (await tablet.app.loadWindow(restaurantId, '2026-07-19', '2026-08-19', neverAborted)).rows;

  tablet.device.online.set(false);
  await tablet.seat(later!.id);
  // The restart empties the memory, so the rows that follow must come from the disk.
  await tablet.restart();
  expect(await load(DAY, '2026-07-13')).toEqual([DAY]);
  await expect(load('2026-09-01', '2026-09-02')).rejects.toThrow('Only previously loaded dates');
});

test('a booking moved while offline is not said to be in the room that it has left', async () => {
  const restaurant = await unbookedRestaurant();
  const { restaurantId, table, seeded } = restaurant;
  const tablet = await bookingTablet(restaurant);
  const { tables } = await tablet.app.loadService(restaurantId, neverAborted);
  const placeOf = (name: string) => {
    const { id, room_id } = tables.find((each) => each.id === table(name))!;
    return { table_id: id, room_id };
  };
  await tablet.app.saveBooking(restaurantId, draftOf(placeOf('T1')));
  await tablet.sync();
  const [booking] = (await tablet.reload()).rows;
  const { name } = seeded.floor.rooms.find(({ id }) => id === booking!.room_id)!;

  tablet.device.online.set(false);
  // Table settings carry a `room_id` but no room name. T2 is in the booking's room, so the known
  // name still holds. P6 is in another, and an empty name is better than a wrong one.
  const moves = [placeOf('T2'), placeOf('P6')].map((place) => tablet.edit(booking!, place));
  expect(await Promise.all(moves)).toMatchObject([
    { table_name: 'T2', room_name: name },
    { table_name: 'P6', room_name: '' },
  ]);
});

test('a full disk hides neither the settings nor the bookings', async () => {
  const restaurant = await unbookedRestaurant();
  const { restaurantId } = restaurant;
  const tablet = await bookingTablet(restaurant);
  const draft = draftOf();
  await tablet.app.saveBooking(restaurantId, draft);
  await tablet.sync();

  // With the stored settings gone and the memory emptied by the restart, they have to be read
  // anew, and then cannot be stored. The disk must fill up after this, or the settings would
  // already be at hand.
  tablet.device.keyValue.delete(storageKey(restaurantId, 'service'));
  await tablet.restart();
  const full = new Error('database or disk is full');
  vi.spyOn(tablet.app.largeValues, 'setItem').mockRejectedValue(full);
  vi.spyOn(tablet.device.keyValue, 'set').mockImplementation(() => {
    throw full;
  });
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());

  await tablet.app.loadService(restaurantId, neverAborted);
  expect((await tablet.reload()).rows).toMatchObject([{ guest_name: draft.guest_name }]);
  expect(await tablet.app.availability(restaurantId, draft)).not.toEqual([]);
});

test('a window of many pages comes whole and in order', async () => {
  const restaurant = await unbookedRestaurant();
  const { restaurantId, sql } = restaurant;
  const { app } = await bookingTablet(restaurant);
  // Each guest is named by a number that also sets the time, ten seconds apart. The last one is at
  // 16:53:20, so no time passes midnight and the order by time is the order by number. A page
  // lost, repeated or out of place breaks the sequence.
  await sql(
    `insert into restaurant_reservations (restaurant_id, guest_name, party_size, date, time)
     select $1, turn, 2, $2, time '08:00' + turn * interval '10 seconds' from generate_series(1, 3200) turn`,
    [restaurantId, DAY],
  );
  const load = async () =>
    (await app.loadWindow(restaurantId, DAY, DAY, neverAborted)).rows.map(({ guest_name }) =>
      Number(guest_name),
    );
  const turns = Array.from({ length: 3200 }, (_, index) => index + 1);
  expect(await load()).toEqual(turns);
});
