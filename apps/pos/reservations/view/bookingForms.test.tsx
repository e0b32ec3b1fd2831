// @vitest-environment jsdom
import { openRegister, storageOfSetUpDevice } from '@local-backend/testing/openRegister';
import { fireEvent, screen, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { noteBackendTime } from '@/lib/backendTime';
import { defaultDevice } from '@/platform/testing/testDevice';
import { patchSession } from '@/session/data/sessionStore';
import { clearNotices } from '@/ui/notices/showNotices';
import { renderUi } from '@/ui/testing/renderUi';
import * as bookingWrites from '../data/bookingWrites';
import { loadService } from '../data/reservationService';
import { emptyDraft } from '../model/bookingDraft';
import { bookingOf, DAY } from '../testing/bookingFixtures';
import { NOON, neverAborted, unbookedRestaurant } from '../testing/bookingTablet';
import { BookingForm } from './booking-form/BookingForm';
import type { BookingFormProps } from './booking-form/bookingFormProps';
import { WalkInBookingModal } from './WalkInBookingModal';

/**
 * One restaurant and one register serve all the tests. The device settings and secure store are
 * filled before loadService runs, so keep that order. beforeEach clears only bookings and table
 * sessions; a test that adds other rows has to remove them itself.
 */
const restaurant = await unbookedRestaurant();
const { restaurantId, sql, table, stored } = restaurant;
const register = await openRegister(restaurant);
Object.assign(defaultDevice.settings, { backendUrl: restaurant.url });
for (const [key, value] of Object.entries(storageOfSetUpDevice(restaurant, register).secure)) {
  defaultDevice.secureStore.set(key, value);
}
const { experiences } = await loadService(restaurantId, neverAborted);
const roomId = restaurant.seeded.floor.rooms[0]?.id ?? '';

beforeEach(async () => {
  // Only Date is faked. Timers stay real, since waitFor and expect.poll sleep between tries while
  // the live backend answers. A walk-in at this moment is stored as 12:30:00.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(NOON) });
  onTestFinished(() => void vi.useRealTimers());
  clearNotices();
  patchSession({
    selectedRestaurant: { ...restaurant.seeded, id: restaurantId } as never,
    activeRegister: { id: register.registerId, restaurantId, registerNumber: 1, name: register.name },
    activeStaff: { id: register.staffId, fullName: 'Olivia Hart', roleName: 'Owner', roleColor: '#0E60FD' },
  });
  // Leftover bookings would take tables from the next test and break the checks that compare the
  // whole list of stored rows.
  await sql('delete from table_sessions where restaurant_id = $1', [restaurantId]);
  await sql('delete from restaurant_reservations where restaurant_id = $1', [restaurantId]);
});

/**
 * A string must match the whole label, so '19:00' does not find '19:00, join waitlist'. Pressing a
 * bare time thus also proves that it is free.
 */
const button = (name: string | RegExp) => screen.getByLabelText(name, { selector: '[role=button], button' });
const type = (label: string, value: string) =>
  fireEvent.change(screen.getByLabelText(label), { target: { value } });

/**
 * A missing button makes button() throw and waitFor try again, so this waits both for a step that
 * has yet to appear and for a button that is still disabled.
 */
async function press(name: string | RegExp) {
  await waitFor(() => expect(button(name).getAttribute('aria-disabled')).toBeNull());
  fireEvent.click(button(name));
}

/**
 * Writes straight to the database, past the form, so the form under test meets this booking as
 * somebody else's.
 */
const reserve = (name: string, time: string) =>
  sql.insert('restaurant_reservations', [
    { restaurant_id: restaurantId, guest_name: 'Zed', party_size: 2, date: DAY, time, table_id: table(name) },
  ]);
/** Only T8 seats a party of seven in the dining room. */
const reserveT8 = (time: string) => reserve('T8', time);

/** The backend answers when it will, so React must not expect every update inside `act`. */
function renderLive(ui: ReactNode) {
  renderUi(ui);
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false });
}

/**
 * The props are spread last, so a test's own initial replaces the default draft whole, its seven
 * guests included. The returned mock resolves unless a test makes it reject.
 */
function openForm(props: Partial<BookingFormProps>) {
  const onSave = vi.fn(async () => {});
  const initial = { ...emptyDraft(DAY, '12:00', roomId, experiences[0]), party_size: 7 };
  renderLive(
    <BookingForm
      {...{ restaurantId, experiences, initial, onSave }}
      timezone="Europe/London"
      onClose={() => {}}
      {...props}
    />,
  );
  return onSave;
}

const closed = vi.fn();

function openWalkIn(tableName?: string, isTableChosen?: boolean) {
  closed.mockClear();
  const onSaved = vi.fn();
  const tableId = tableName && table(tableName);
  renderLive(
    <WalkInBookingModal {...{ restaurantId, roomId, tableId, isTableChosen, onSaved }} onClose={closed} />,
  );
  return onSaved;
}

test('a wheel that is turned after its date was selected brings up the times of the new date', async () => {
  await reserveT8('19:00');
  openForm({});
  await press('Select date');
  await waitFor(() => expect(button('19:00, join waitlist')).toBeTruthy());
  // One step up turns DAY into 2026-06-13, where T8 is free. The bare 19:00 pressed next exists
  // only once the new times are in, as the old date showed it with the waitlist label.
  fireEvent.keyDown(screen.getByRole('slider', { name: 'Day' }), { key: 'ArrowUp' });
  await press('19:00');
  await screen.findByDisplayValue('44');
  type('Customer phone number including country code', '44 7400 123401');
  await press('Look up customer');
  await screen.findByText(/^2026-06-13 · 19:00/);
});

test('a new booking goes from its date to a known guest, and joins the waitlist for a taken time', async () => {
  await reserveT8('19:00');
  const onSave = openForm({});
  await press('Select date');
  // The sixteen times before noon are scrolled out of the way.
  expect([...document.querySelectorAll('*')].map(({ scrollTop }) => scrollTop)).toContain(16 * 58);
  await press('19:00, join waitlist');
  const phoneLabel = 'Customer phone number including country code';
  await screen.findByDisplayValue('44');
  expect(screen.queryByLabelText('Enter name')).toBeNull();

  type(phoneLabel, '44 7400 123401');
  await press('Look up customer');
  await screen.findByDisplayValue('Noah Patel');
  type('Email', 'noah@');
  await press('Add to waitlist');
  await screen.findByText('Enter a valid email address.');

  type('Email', '');
  onSave.mockRejectedValueOnce(new Error('Disk full'));
  await press('Add to waitlist');
  await screen.findByText('Disk full');
  // The form stopped the press with the half-typed address, so the one call is the save that was
  // rejected. The customer's id came from looking up the phone number.
  expect(onSave).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      date: DAY,
      time: '19:00',
      status: 'waitlist',
      guest_phone: '+447400123401',
      customer_id: restaurant.seeded.reservations.customers[1]?.id,
    }),
  );

  await press('Change phone number');
  type(phoneLabel, '44 74');
  await press('Look up customer');
  await screen.findByText('Enter a valid phone number including its country code.');

  // Another guest does not take on the name and address that came with the first number. Theirs is of a range that
  // the phone library does not list, as new ones are.
  type(phoneLabel, '44 7700 900888');
  await press('Look up customer');
  expect(await screen.findByLabelText('Enter name')).toHaveProperty('value', '');
});

test('a booking from an empty slot asks how many guests are coming', async () => {
  // jsdom lays nothing out and reports a height of zero; the resize event lets listeners read the
  // 800 instead.
  vi.spyOn(document.documentElement, 'clientHeight', 'get').mockReturnValue(800);
  fireEvent(window, new Event('resize'));
  const initial = { ...emptyDraft(DAY, '19:00', roomId, experiences[0]), guest_name: 'Ada Byron' };
  const onSave = openForm({ initial: { ...initial, guest_phone: '+447700900888' }, initialStep: 'phone' });
  // The draft starts with two guests, and two presses make the four that are saved. The time came
  // with the slot, so no step picks one.
  for (const name of ['Look up customer', 'More guests', 'More guests', 'Save reservation'])
    await press(name);
  const booked = expect.objectContaining({ time: '19:00', party_size: 4, status: 'confirmed' });
  await waitFor(() => expect(onSave).toHaveBeenCalledWith(booked));
});

test('a month that is over offers no times until its year is turned as well', async () => {
  openForm({});
  // The month goes back by one while the year stays, which puts the date before the faked now. One
  // year up, the same month lies ahead.
  fireEvent.keyDown(screen.getByRole('slider', { name: 'Month' }), { key: 'ArrowDown' });
  await press('Select date');
  await screen.findByText('No times offered on this date.');
  fireEvent.keyDown(screen.getByRole('slider', { name: 'Year' }), { key: 'ArrowUp' });
  await screen.findByLabelText('19:00');
});

test('an edit cannot move to a taken time, and keeps its table but not its short stay at another', async () => {
  await reserveT8('19:00');
  const place = { room_id: roomId, table_id: table('T8'), experience_id: experiences[0]?.id };
  const booking = bookingOf('local:draft', {
    ...place,
    time: '13:00',
    duration_minutes: 45,
    short_seating: 45,
    party_size: 7,
    guest_phone: '+447400123401',
  });
  // The form stays open after a save, so this one saves three times: unchanged with its 45
  // minutes, moved to 21:00, and moved back.
  const onSave = openForm({ booking, initial: booking });
  for (const name of ['Select date', '13:00', 'Save reservation']) await press(name);
  await waitFor(() => expect(onSave).toHaveBeenCalledWith(booking));
  await press('Change reservation date or time');
  expect((await screen.findByLabelText('19:00, unavailable')).getAttribute('aria-disabled')).toBe('true');
  // Nobody arrives at 18:00, but a full stay of 90 minutes would run to 19:30, into the booking at
  // 19:00.
  await screen.findByLabelText('18:00, unavailable');
  await press('21:00');
  await press('Save reservation');
  const moved = { time: '21:00', duration_minutes: 90, short_seating: null };
  await waitFor(() => expect(onSave).toHaveBeenCalledWith({ ...booking, ...moved }));
  // Back at 13:00 the stay remains 90 minutes, as the first move gave up the short seating. The
  // third call is awaited because the check after it looks only once.
  for (const name of ['Change reservation date or time', '13:00', 'Save reservation']) await press(name);
  await waitFor(() => expect(onSave).toHaveBeenCalledTimes(3));
  expect(onSave).toHaveBeenLastCalledWith({ ...booking, duration_minutes: 90, short_seating: null });
});

test('guests on the waitlist who are given a free time have a table then', async () => {
  await reserveT8('19:00');
  // The party is given no table here. T8 alone holds seven and is free at 21:00, so the move has
  // to fill in the table and confirm the booking in the same save.
  const party = { room_id: roomId, experience_id: experiences[0]?.id, party_size: 7, guest_phone: '+44' };
  const booking = bookingOf('local:draft', { ...party, time: '19:00', status: 'waitlist' });
  const onSave = openForm({ booking, initial: booking });
  for (const name of ['Select date', '21:00', 'Save reservation']) await press(name);
  const moved = { time: '21:00', status: 'confirmed', table_id: table('T8') };
  await waitFor(() => expect(onSave).toHaveBeenCalledWith(expect.objectContaining(moved)));
});

// The service runs past midnight, so the hour alone does not give the date: 00:30 after 22:00 on
// DAY falls on 2026-06-13, and 23:00 before that 00:30 falls on DAY.
test.each([
  { from: { date: DAY, time: '22:00' }, pick: '00:30', date: '2026-06-13' },
  { from: { date: '2026-06-13', time: '00:30' }, pick: '23:00', date: DAY },
])('a late supper moved from $from.time to $pick stays in its night', async ({ from, pick, date }) => {
  const experience_id = restaurant.seeded.reservations.experienceIds['Late supper'];
  const booking = bookingOf('local:draft', {
    ...from,
    experience_id,
    duration_minutes: 60,
    guest_phone: '+44',
  });
  const onSave = openForm({ booking, initial: booking });
  for (const name of ['Select date', pick, 'Save reservation']) await press(name);
  const moved = expect.objectContaining({ date, time: pick });
  await waitFor(() => expect(onSave).toHaveBeenCalledWith(moved));
});

test('a booking keeps its own time, though none like it is on offer, while its details are changed', async () => {
  await reserve('T7', '13:10');
  // The stored row's id marks the booking at T7 as the one being edited, not a rival for the
  // table. Stored times carry seconds, so the time is written over in the form's shape.
  const [row] = await stored();
  const booking = bookingOf(row!.id, {
    ...row,
    time: '13:10',
    guest_phone: '+44',
    experience_id: experiences[0]?.id,
  });
  const onSave = openForm({ booking, initial: booking });
  for (const name of ['Select date', '13:10']) await press(name);
  await screen.findByLabelText('Allergies');
  type('Allergies', 'Nuts');
  await press('Save reservation');
  await waitFor(() => expect(onSave).toHaveBeenCalledWith({ ...booking, allergies: 'Nuts' }));
});

// Each party starts with two guests. The first keeps its time of 19:00 and grows to four, the
// second finds T9 taken at 21:00 by the booking made below, and the third starts without a table.
test.each([
  {
    why: 'it outgrows its own',
    steps: ['More guests', 'More guests', '19:00'],
    change: { party_size: 4 },
    at: 'T1',
  },
  { why: 'its own is taken at its new time', steps: ['21:00'], change: { time: '21:00' }, at: 'T10' },
  {
    why: 'it had none until it got a new time',
    own: null,
    steps: ['13:00'],
    change: { time: '13:00' },
    at: 'T10',
  },
])('a party moves to the smallest free table when $why', async ({ own = table('T9'), steps, change, at }) => {
  await reserve('T9', '21:00');
  // A case that leaves own out gets T9, but the null of the third case stays null, as a default
  // replaces only undefined.
  const place = { room_id: roomId, table_id: own, experience_id: experiences[0]?.id };
  const booking = bookingOf('local:draft', { ...place, guest_phone: '+44' });
  const onSave = openForm({ booking, initial: booking });
  for (const name of ['Select date', ...steps, 'Save reservation']) await press(name);
  await waitFor(() => expect(onSave).toHaveBeenCalledWith({ ...booking, ...change, table_id: table(at) }));
});

test.each([
  ['Walk Walkinson', 'P2'],
  ['Ada Byron', 'P4'],
])(
  'a walk-in is seated at the chosen table, once and as %s, though the first seating fails',
  async (name, table_name) => {
    vi.spyOn(bookingWrites, 'seatBooking').mockRejectedValueOnce(new Error('Disk full'));
    const onSaved = openWalkIn(table_name);
    await press(/^Now, 90 mins/);
    expect(screen.queryByLabelText('12:30')).toBeNull();
    await press('Save reservation');
    await screen.findByText('Disk full');
    if (name !== 'Walk Walkinson') type('Enter name', name);
    await press('Save reservation');
    await waitFor(() => expect(onSaved).toHaveBeenCalledWith(expect.objectContaining({ status: 'seated' })));
    // On an array, toMatchObject also compares the length, so a retry that stored a second booking
    // would fail here. A guest whose name is left blank is stored as Walk Walkinson.
    await expect
      .poll(stored)
      .toMatchObject([{ guest_name: name, time: '12:30:00', status: 'seated', table_name }]);
  },
);

test('a walk-in’s form cannot be closed while its table is still being checked', async () => {
  openWalkIn('P8');
  await press(/^Now, 90 mins/);
  await press('Save reservation');
  // Nothing waits for a result between the press and this key, so Escape arrives while the save is
  // under way. The poll then shows that the seating still went through.
  fireEvent.keyUp(document.body, { key: 'Escape' });
  expect(closed).not.toHaveBeenCalled();
  await expect.poll(stored).toMatchObject([{ table_name: 'P8', status: 'seated' }]);
});

test('a walk-in sits down now, though the tablet’s clock is three hours slow', async () => {
  // The tablet is at 09:30 while the backend's date header says 12:30, and the stored time shows
  // which of them counts.
  vi.setSystemTime(Date.parse(NOON) - 3 * 3_600_000);
  noteBackendTime(new Response(null, { headers: { date: new Date(NOON).toUTCString() } }));
  // Noting the clock's own time takes the three hours away again, so that later tests do not
  // inherit them.
  onTestFinished(() => noteBackendTime(new Response(null, { headers: { date: new Date().toUTCString() } })));
  openWalkIn('P2');
  await press(/^Now, 90 mins/);
  await press('Save reservation');
  await expect.poll(stored).toMatchObject([{ time: '12:30:00', status: 'seated' }]);
});

// From 12:30, a booking at 13:30 leaves a chosen P3 45 minutes, up to 13:15. One at 12:55 leaves
// too little, and a table that staff did not choose is not cut short; both cases get 90 minutes
// elsewhere.
test.each([
  {
    isTableChosen: true,
    next: '13:30',
    offer: 'Now, Short seating until 13:15 (45 mins)',
    duration_minutes: 45,
  },
  { isTableChosen: true, next: '12:55', offer: /^Now, 90 mins, At /, duration_minutes: 90 },
  { isTableChosen: false, next: '13:30', offer: /^Now, 90 mins, At /, duration_minutes: 90 },
])(
  'guests get a table booked for $next if staff chose it ($isTableChosen), or staff read of another',
  async (walkIn) => {
    const { isTableChosen, next, offer, duration_minutes } = walkIn;
    await reserve('P3', next);
    openWalkIn('P3', isTableChosen);
    await press(offer);
    await press('Save reservation');
    // Less than 90 minutes means the short seating at P3 itself; a full stay may be at whichever
    // other table. The list also holds the booking made by reserve, hence toContainEqual.
    const table_name = duration_minutes < 90 ? 'P3' : expect.not.stringMatching('P3');
    const seated = { table_name, status: 'seated', duration_minutes };
    await expect.poll(stored).toContainEqual(expect.objectContaining(seated));
  },
);

test('a walk-in gets the stay and the times of the service under way, not of the first by name', async () => {
  // Tea is first by name but starts at 15:00, after this walk-in. Picking it would give a stay of
  // 45 minutes and no 19:00.
  const tea = { name: 'Afternoon tea', service_start: '15:00', service_end: '17:00', duration_minutes: 45 };
  await sql.insert('reservation_experiences', [{ restaurant_id: restaurantId, ...tea }]);
  onTestFinished(
    async () => void (await sql('delete from reservation_experiences where name = $1', [tea.name])),
  );
  openWalkIn();
  await screen.findByLabelText('Now, 90 mins');
  await screen.findByLabelText('19:00');
});

test('a short seating that is taken before the save leads back to the times', async () => {
  await reserveT8('13:30');
  openWalkIn();
  // Five presses take the party from two to seven, which only T8 can hold, and its booking at
  // 13:30 leaves just the short seating.
  for (let guests = 2; guests < 7; guests++) await press('More guests');
  await press('Now, Short seating until 13:15 (45 mins)');
  // T8 is occupied after the time was offered and before the save, so only a fresh check while
  // saving can notice it.
  await sql.insert('table_sessions', [{ restaurant_id: restaurantId, table_id: table('T8') }]);
  await press('Save reservation');
  await screen.findByText(/^That seating is no longer available/);

  await press('15:00');
  await press('Save reservation');
  await screen.findByText('Reservation saved');
  // The empty object matches reserveT8's row whatever it holds and brings the expected length to
  // two.
  await expect
    .poll(stored)
    .toMatchObject([{ time: '15:00:00', duration_minutes: 90, short_seating: null }, {}]);
});
