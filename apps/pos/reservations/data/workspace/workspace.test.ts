import { createRestaurant } from '@backend/testing/createRestaurant';
import { expect, onTestFinished, test, vi } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import { createStore } from '@/lib/store';
import type { Booking } from '../../model/booking';
import { PLACEHOLDER_POSITION } from '../../model/reservationCursor';
import { DAY } from '../../testing/bookingFixtures';
import { NOON } from '../../testing/bookingTablet';
import { chosenExperience, firstNight } from './workspaceState';

const LATER = '2999-01-01T00:00:00Z';

async function openWorkspace() {
  const restaurant = await createRestaurant({ only: ['floor', 'reservations'], now: NOON });
  const device = await signedInDevice(restaurant);
  const app = await device.startUnlocked(async () => ({
    ...(await import('./workspace')),
    ...(await import('./serviceSettings')),
    ...(await import('./bookingDetail')),
    ...(await import('./tableAssignment')),
    ...(await import('./newBookings')),
    ...(await import('./guestProfile')),
    ...(await import('@/app/session/data/dataRefresh')),
    ...(await import('@/ui/notices/showNotices')),
  }));
  const host = { roomId: '', onRoom: vi.fn(), onWalkInArrived: vi.fn() };
  const workspace = app.createWorkspace(
    restaurant.restaurantId,
    createStore(PLACEHOLDER_POSITION),
    () => host,
  );
  onTestFinished(app.loadReservationService(workspace));
  await expect.poll(() => workspace.store.get().anchorDate).not.toBe('');
  await workspace.bookings.load(DAY, DAY);

  const find = (guest: string) => workspace.rows().find(({ guest_name }) => guest_name === guest) as Booking;
  return {
    app,
    workspace,
    restaurant,
    host,
    find,
    state: workspace.store.get,
    tap: (table: string) => app.tapTable(workspace, restaurant.seeded.floor.tableIds[table] as string),
    open(guest: string) {
      app.openBooking(workspace, find(guest).id);
      return app.detailActions(workspace, find(guest));
    },
  };
}

test('a later load of the settings keeps the experience, and a cursor set to 18:00', async () => {
  const { app, workspace, restaurant, state } = await openWorkspace();
  const experienceId = restaurant.seeded.reservations.experienceIds['Late supper'] as string;
  app.chooseExperience(workspace, experienceId);
  workspace.goToDate('2026-06-20', '18:00');
  await app.refreshData(restaurant.restaurantId, 'reservations');
  expect(state()).toMatchObject({ experienceId, anchorDate: '2026-06-20', cursorTime: '18:00' });
  expect(workspace.cursor.get().time).toBe('18:00');
});

test('a booking made from a slot after midnight leaves the cursor in that night', async () => {
  const { app, workspace, restaurant, state } = await openWorkspace();
  app.chooseExperience(workspace, restaurant.seeded.reservations.experienceIds['Late supper'] as string);
  app.bookSlot(workspace, '2026-06-13', '00:30');
  await app.saveForm(workspace, { ...state().form!.initial, guest_name: 'Ada Byron' });
  expect(state()).toMatchObject({ cursorDate: '2026-06-13', cursorTime: '00:30' });
  // The next caller may want today.
  expect(app.noticeStore.get().at(-1)?.message).toContain('Ada Byron · Sat, Jun 13 at 00:30');
  expect(firstNight(state())).toBe(DAY);
});

test('a new booking shows in the list, also if it is not of the experience on show', async () => {
  const { app, workspace, state } = await openWorkspace();
  const lateSupper = state().service.experiences.find(({ name }) => name === 'Late supper')!;
  app.bookExperience(workspace, lateSupper);
  await app.saveForm(workspace, { ...state().form!.initial, time: '22:00', guest_name: 'Ada Byron' });
  expect(state().experienceId).toBe(lateSupper.id);
});

test.each(['from an empty slot', 'from the menu'])(
  'a service in another room than the one on show gets a table there, %s',
  async (road) => {
    const { app, workspace, restaurant, state, host } = await openWorkspace();
    const [dining, terrace] = restaurant.seeded.floor.rooms.map(({ id }) => id);
    host.roomId = dining!;
    const { experienceId } = state();
    await restaurant.sql('update reservation_experiences set room_ids = $2 where id = $1', [
      experienceId,
      [terrace],
    ]);
    await app.refreshData(restaurant.restaurantId, 'reservations');
    if (road === 'from the menu') app.bookExperience(workspace, chosenExperience(state())!);
    else app.bookSlot(workspace, DAY, '15:00');
    await app.saveForm(workspace, {
      ...state().form!.initial,
      date: DAY,
      time: '15:00',
      guest_name: 'Ada Byron',
    });
    const stored = `select room_id from restaurant_reservations where restaurant_id = $1 and guest_name = 'Ada Byron' and table_id is not null`;
    await expect
      .poll(() => restaurant.sql(stored, [restaurant.restaurantId]))
      .toEqual([{ room_id: terrace }]);
  },
);

test('from the calendar, a booking gets a table in the rooms that it shows', async () => {
  const { app, workspace, restaurant, state, host } = await openWorkspace();
  const [dining, terrace] = restaurant.seeded.floor.rooms.map(({ id }) => id);
  host.roomId = dining!;
  const roomWhile = (calendarRoomId: string) => {
    workspace.set({ view: 'calendar', calendarRoomId });
    app.bookExperience(workspace, chosenExperience(state())!);
    return state().form!.initial.room_id;
  };
  expect([roomWhile(terrace!), roomWhile('')]).toEqual([terrace, null]);
});

test('a service that is chosen after midnight is shown from the evening on which it began', async () => {
  const { app, workspace, state } = await openWorkspace();
  workspace.goToDate('2026-06-13', '00:10');
  app.goToExperience(workspace, state().service.experiences.find(({ name }) => name === 'Late supper')!);
  expect(state()).toMatchObject({ cursorDate: DAY, cursorTime: '22:00' });
});

test('on a tablet left on overnight, a new booking starts today, or in the night that is still under way', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(NOON) });
  onTestFinished(() => void vi.useRealTimers());
  const { app, workspace, state } = await openWorkspace();
  const { experiences } = state().service;
  const startOf = (name: string) => {
    app.bookExperience(workspace, experiences.find((each) => each.name === name)!);
    return state().form?.initial;
  };
  workspace.goToDate(DAY, '23:30');
  vi.setSystemTime(Date.parse(NOON) + 12 * 3_600_000);
  expect(startOf('All-day dining')).toMatchObject({ date: '2026-06-13', time: '00:30' });
  expect(startOf('Late supper')).toMatchObject({ date: DAY, time: '23:30' });
  workspace.goToDate('2026-06-20', '19:00');
  expect(startOf('All-day dining')).toMatchObject({ date: '2026-06-20', time: '19:00' });
});

test('guests whose experience was deleted are offered the times of the one on show', async () => {
  const { app, workspace, restaurant, state, open, find } = await openWorkspace();
  const { experience_id } = find('Noah Patel');
  await restaurant.sql('delete from reservation_experiences where id = $1', [experience_id]);
  // The backend refuses a booking that still names it, until staff choose another time.
  app.bookSlot(workspace, DAY, '15:00');
  await app.saveForm(workspace, { ...state().form!.initial, guest_name: 'Ada Byron' });
  await app.refreshData(restaurant.restaurantId, 'reservations');
  await workspace.bookings.refresh();
  expect([find('Noah Patel').experience_id, find('Ada Byron').experience_id]).toEqual([null, experience_id]);
  for (const guest of ['Noah Patel', 'Ada Byron']) {
    open(guest).onReschedule();
    expect(state().form?.initial).toMatchObject({ guest_name: guest, experience_id: state().experienceId });
  }
});

test.each([{ status: 'no-show' }, { status: 'confirmed', running_late: true }] as const)(
  'guests who are %j are expected afresh once they are given another day',
  async (late) => {
    const { app, workspace, state, open, find } = await openWorkspace();
    await workspace.update(find('Noah Patel'), late);
    for (const [date, expected] of [
      [DAY, late],
      ['2026-06-13', { status: 'confirmed', running_late: false }],
    ] as const) {
      open('Noah Patel').onReschedule();
      await app.saveForm(workspace, { ...state().form!.initial, date, notes: 'Called' });
      expect(state().selected).toMatchObject({ date, notes: 'Called', ...expected });
    }
  },
);

test('an offer of a table never passes to another booking', async () => {
  const { app, workspace, state, open, tap } = await openWorkspace();
  open('Daniel Kim').onAssign();
  await tap('T2');
  expect(state().assignmentPrompt).toMatchObject({ oversized: true });
  open('Noah Patel');
  expect(state().assignmentPrompt).toBeNull();

  open('Daniel Kim').onAssign();
  const checking = tap('T2');
  open('Noah Patel').onAssign();
  await checking;
  await app.confirmTableAssignment(workspace);
  expect(state().assignmentPrompt).toBeNull();
  expect(workspace.rows().filter(({ table_name }) => table_name === 'T2')).toMatchObject([
    { status: 'cancelled' },
  ]);
});

test('the choice of a table ends when a booking saved meanwhile takes the selection', async () => {
  const { app, workspace, state, open, find } = await openWorkspace();
  open('Daniel Kim').onAssign();
  await app.saveForm(workspace, { ...find('Noah Patel'), guest_name: 'Phoned in' });
  expect(state()).toMatchObject({ selected: { guest_name: 'Phoned in' }, selectingTable: false });
});

test('the choice of a table ends with a word once another tablet has cancelled the booking', async () => {
  const { app, workspace, state, open, find, tap } = await openWorkspace();
  for (const step of [() => tap('T8'), () => app.confirmTableAssignment(workspace)]) {
    const row = find('Daniel Kim');
    open('Daniel Kim').onAssign();
    await tap('T2');
    const cancelled = { ...row, status: 'cancelled', updated_at: LATER } as const;
    workspace.bookings.patch([cancelled]);
    await step();
    expect(state()).toMatchObject({ selectingTable: false, assignmentPrompt: null });
    // A small notice would cut the sentence short.
    expect(app.noticeStore.get()).toMatchObject([
      { size: 'large', message: expect.stringContaining('no longer waiting') },
    ]);
    workspace.bookings.patch([{ ...row, updated_at: '2999-01-02T00:00:00Z' }]);
  }
});

test.each([
  [{ notes: 'Pram' }, 'T2'],
  [{ party_size: 8 }, 'T6'],
] as const)(
  'an offer of T2 that was accepted after another tablet’s %j leaves the party at %s',
  async (change, table) => {
    const { app, workspace, open, find, tap } = await openWorkspace();
    open('Daniel Kim').onAssign();
    await tap('T2');
    workspace.bookings.patch([{ ...find('Daniel Kim'), ...change, updated_at: LATER }]);
    await app.confirmTableAssignment(workspace);
    expect(find('Daniel Kim').table_name).toBe(table);
  },
);

test('staff hear where guests were seated whom another tablet had moved behind their menu', async () => {
  const { app, workspace, restaurant, open, find } = await openWorkspace();
  open('Priya Nair');
  await restaurant.sql('update restaurant_reservations set table_id = $2 where id = $1', [
    find('Priya Nair').id,
    restaurant.seeded.floor.tableIds.T5,
  ]);
  await workspace.bookings.refresh();
  await app.detailActions(workspace, find('Priya Nair')).onSeat();
  expect(app.noticeStore.get()).toMatchObject([{ title: 'Seated at T5, not P4' }]);
});

test('a profile that is slow to find does not open over another booking', async () => {
  const { app, workspace, state, open, find } = await openWorkspace();
  const unlinked = { ...find('Daniel Kim'), customer_id: null };
  open('Daniel Kim');
  const finding = app.showGuestProfile(workspace, unlinked);
  open('Noah Patel');
  await finding;
  expect(state().customerId).toBeNull();

  open('Daniel Kim');
  await app.showGuestProfile(workspace, unlinked);
  expect(state().customerId).toBe(find('Daniel Kim').customer_id);
});

test('a booking that is slow to be saved or found does not take the place of the next guest’s', async () => {
  const { app, workspace, state, open, find } = await openWorkspace();
  await workspace.update(find('Callum Reid'), { status: 'no-show' });
  open('Callum Reid').onStatus('confirmed');
  open('Noah Patel');
  await expect.poll(() => [find('Callum Reid').status, state().busy]).toEqual(['confirmed', false]);
  expect(state().selected).toMatchObject({ guest_name: 'Noah Patel' });

  workspace.set({ customerId: find('Callum Reid').customer_id });
  const finding = app.openGuestReservation(workspace, find('Callum Reid'));
  open('Noah Patel');
  await finding;
  expect(state().selected).toMatchObject({ guest_name: 'Noah Patel' });
});

test('a walk-in or a regular who arrives does not use up the reservation for later unasked', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(NOON) });
  onTestFinished(() => void vi.useRealTimers());
  const { app, workspace, state, find } = await openWorkspace();
  await workspace.bookings.load(DAY, '2026-06-13');
  const bookings = () =>
    workspace.rows().filter(({ status, table_id }) => status === 'confirmed' && table_id);
  const [today, tomorrow] = [DAY, '2026-06-13'].map((day) => bookings().find(({ date }) => date === day)!);
  const statusOf = ({ id }: Booking) => workspace.rows().find((row) => row.id === id)?.status;
  for (const later of [tomorrow!, find('Callum Reid')]) {
    workspace.set({ confirmation: null });
    app.detailActions(workspace, later).onSeat();
    expect(state().confirmation).toMatchObject({ title: 'Use this reservation now?' });
  }
  app.detailActions(workspace, today!).onSeat();
  await expect.poll(() => statusOf(today!)).toBe('seated');
  expect(statusOf(tomorrow!)).toBe('confirmed');
});

test('a cancellation is asked about first, and hits the booking that it was asked for', async () => {
  const { app, workspace, state, open, find } = await openWorkspace();
  open('Daniel Kim').onStatus('cancelled');
  app.dropConfirmation(workspace);
  expect(app.noticeStore.get()).toMatchObject([{ title: 'Reservation kept', message: 'Daniel Kim' }]);
  expect(find('Daniel Kim').status).toBe('confirmed');
  open('Daniel Kim').onStatus('cancelled');
  expect(state().confirmation).toMatchObject({ title: 'Cancel reservation?', message: 'Daniel Kim' });
  open('Noah Patel');
  await app.continueConfirmation(workspace);
  expect([find('Daniel Kim').status, find('Noah Patel').status]).toEqual(['cancelled', 'confirmed']);
  expect(state().confirmation).toBeNull();
});

test.each([
  ['their table', 'T1', null],
  ['another table if theirs has gone', 'T2', 'Noah Patel'],
])('guests who were marked as missing by mistake get back %s, for their whole stay', async (...row) => {
  const [, table, newcomer] = row;
  const { workspace, restaurant, open, find } = await openWorkspace();
  const { id, table_id } = find('Callum Reid');
  const stored = () =>
    restaurant.sql.value(
      `select concat_ws(' ', status, table_name, duration_minutes) from restaurant_reservations where id = $1`,
      [id],
    );
  await workspace.update(find('Callum Reid'), { duration_minutes: 30, short_seating: 30 });
  open('Callum Reid').onStatus('no-show');
  await expect.poll(stored).toBe('no-show  90');
  await restaurant.sql(
    `update restaurant_reservations set table_id = $2, time = '18:00' where guest_name = $1 and restaurant_id = $3`,
    [newcomer, table_id, restaurant.restaurantId],
  );
  open('Callum Reid').onStatus('confirmed');
  await expect.poll(stored).toBe(`confirmed ${table} 90`);
});

test.each([
  { table: 'T7', stay: { duration_minutes: 90, short_seating: null } },
  { table: 'T8, which is booked an hour later', stay: { duration_minutes: 30, short_seating: 30 } },
])('guests with a short seating who move to $table stay for $stay.duration_minutes minutes', async (row) => {
  const { workspace, find, open, tap } = await openWorkspace();
  await workspace.update(find('Callum Reid'), { duration_minutes: 30, short_seating: 30 });
  open('Callum Reid').onAssign();
  const table_name = row.table.slice(0, 2);
  await tap(table_name);
  expect(find('Callum Reid')).toMatchObject({ table_name, ...row.stay });
});

test.each([
  ['T7', 4],
  ['T4', 5],
])('a party due soon is not offered %s, where guests without a booking sit', async (table, party_size) => {
  vi.useFakeTimers({ now: Date.parse(NOON), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { workspace, restaurant, state, tap, open } = await openWorkspace();
  const { restaurantId, seeded, sql } = restaurant;
  await sql.insert('table_sessions', [
    { restaurant_id: restaurantId, table_id: seeded.floor.tableIds[table] },
  ]);
  await sql(
    `update restaurant_reservations set party_size = $2, time = '12:45', table_id = null
     where restaurant_id = $1 and date = private.today($1) and time = '20:00' and status = 'confirmed'`,
    [restaurantId, party_size],
  );
  await sql(
    `update restaurant_reservations set time = '13:30' where restaurant_id = $1 and table_name = 'T7' and date = private.today($1)`,
    [restaurantId],
  );
  await workspace.bookings.load(DAY, DAY);
  open('Noah Patel').onAssign();
  await tap(table);
  expect(state().assignmentPrompt).toBeNull();
});

test('guests who have waited past their time are offered a table for as long as it is free from now', async () => {
  vi.useFakeTimers({ now: Date.parse(NOON), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { workspace, restaurant, state, open, find, tap } = await openWorkspace();
  const place = (guest: string, status: string, time: string, table?: string) =>
    restaurant.sql(
      'update restaurant_reservations set status = $2, time = $3, table_id = $4, party_size = 2 where id = $1',
      [find(guest).id, status, time, table ? restaurant.seeded.floor.tableIds[table] : null],
    );
  await place('Noah Patel', 'waitlist', '11:25');
  await place('Daniel Kim', 'confirmed', '13:15', 'T4');
  await workspace.bookings.load(DAY, DAY);
  open('Noah Patel').onStatus('confirmed');
  await expect.poll(() => find('Noah Patel').status).toBe('confirmed');
  open('Noah Patel').onAssign();
  await tap('T4');
  expect(state().assignmentPrompt).toMatchObject({ duration: 30 });
});

test.each([
  { gets: 'T8, which the next caller would have got', other: 'T7', table_name: 'T8', told: [] },
  { gets: 'none, and staff read so', other: 'T8', table_name: '', told: ['No table for Noah Patel'] },
])('guests who are called back from the waitlist get $gets', async ({ other, table_name, told }) => {
  vi.useFakeTimers({ now: Date.parse(NOON), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { app, workspace, restaurant, open, find } = await openWorkspace();
  const { restaurantId, seeded, sql } = restaurant;
  await sql('delete from restaurant_reservations where restaurant_id = $1', [restaurantId]);
  const party = { restaurant_id: restaurantId, party_size: 7, date: DAY, time: '19:00' };
  const place = { room_id: seeded.floor.rooms[0]!.id, table_id: seeded.floor.tableIds[other] };
  await sql.insert('restaurant_reservations', [
    { ...party, guest_name: 'Zed', status: 'confirmed', ...place },
    { ...party, guest_name: 'Noah Patel', status: 'waitlist', ...place, table_id: null },
  ]);
  await workspace.bookings.load(DAY, DAY);
  open('Noah Patel').onStatus('confirmed');
  await expect.poll(() => find('Noah Patel')).toMatchObject({ status: 'confirmed', table_name });
  const lasting = () => app.noticeStore.get().filter((notice) => notice.lasting);
  // The save has news of its own, which must not take its place.
  await expect.poll(() => lasting().map(({ title }) => title)).toEqual(told);
});
