import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createStore } from '@/lib/store';
import { signedInDevice } from '@/session/testing/signedInDevice';
import type { Booking } from '../../model/booking';
import { PLACEHOLDER_POSITION } from '../../model/reservationCursor';
import { DAY } from '../../testing/bookingFixtures';
import { NOON } from '../../testing/bookingTablet';
import { chosenExperience, firstNight } from './workspaceState';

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
    ...(await import('@/session/data/dataRefresh')),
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

test('a tablet left on goes on to the new day after closing time, unless staff look at another day or are busy', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(NOON) });
  onTestFinished(() => void vi.useRealTimers());
  const { app, workspace, state, open } = await openWorkspace();
  const dayAt = (time: string) => {
    vi.setSystemTime(new Date(`${time}+01:00`));
    app.leaveLastNight(workspace);
    return state().anchorDate;
  };
  // The late supper goes on until two.
  expect(dayAt('2026-06-13T01:55')).toBe(DAY);
  open('Noah Patel');
  expect(dayAt('2026-06-13T02:05')).toBe(DAY);
  app.closeDetail(workspace);
  expect(dayAt('2026-06-13T02:06')).toBe('2026-06-13');

  workspace.goToDate(DAY);
  expect(dayAt('2026-06-14T09:00')).toBe(DAY);
  workspace.goToDate('2026-06-16');
  expect(dayAt('2026-06-15T09:00')).toBe('2026-06-16');
  expect(dayAt('2026-06-18T09:00')).toBe('2026-06-18');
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

test.each(['cancelled', 'seated'] as const)(
  'the choice of a table ends with a word once another tablet has made the booking %s',
  async (status) => {
    const { app, workspace, state, open, find, tap } = await openWorkspace();
    let year = 3000;
    const takeIn = (row: Booking) =>
      workspace.bookings.patch([{ ...row, updated_at: `${year++}-01-01T00:00:00Z` }]);
    const row = find('Daniel Kim');
    const news = () => takeIn({ ...row, status });
    for (const step of [
      () => [news(), tap('T8')],
      () => [tap('T8'), news()],
      () => [news(), app.confirmTableAssignment(workspace)],
    ]) {
      open('Daniel Kim').onAssign();
      await tap('T2');
      await Promise.all(step());
      expect(state()).toMatchObject({ selectingTable: false, assignmentPrompt: null });
      expect(app.noticeStore.get()).toMatchObject([
        { message: expect.stringContaining('no longer waiting') },
      ]);
      expect(find('Daniel Kim').table_id).toBe(row.table_id);
      takeIn(row);
    }
  },
);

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

test('a cancellation is asked about first, and hits the booking that it was asked for', async () => {
  const { app, workspace, state, open, find } = await openWorkspace();
  open('Daniel Kim').onStatus('cancelled');
  expect(state().confirmation).toMatchObject({ title: 'Cancel reservation?', message: 'Daniel Kim' });
  open('Noah Patel');
  await app.continueConfirmation(workspace);
  expect([find('Daniel Kim').status, find('Noah Patel').status]).toEqual(['cancelled', 'confirmed']);
  expect(state().confirmation).toBeNull();
});

test('guests who were marked as missing, or have waited past their time, are confirmed at the time that they booked', async () => {
  vi.useFakeTimers({ now: Date.parse(NOON), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { workspace, open, find } = await openWorkspace();
  for (const status of ['no-show', 'waitlist'] as const) {
    await workspace.update(find('Noah Patel'), { status, time: '11:25', table_id: null });
    open('Noah Patel').onStatus('confirmed');
    await expect.poll(() => find('Noah Patel').status).toBe('confirmed');
    expect(find('Noah Patel').time).toMatch(/^11:25/);
  }
});
