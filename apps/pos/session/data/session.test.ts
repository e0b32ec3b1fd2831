import { createRestaurant, type TestRestaurant } from '@local-backend/testing/createRestaurant';
import { openRegister } from '@local-backend/testing/openRegister';
import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInDevice } from '../testing/signedInDevice';

type Device = Awaited<ReturnType<typeof signedInDevice>>;

const newRestaurant = (options = {}) => createRestaurant({ only: ['team'], ...options });

async function startApp(device: Device) {
  const app = await device.start(async () => ({
    ...(await import('./startSession')),
    ...(await import('./sessionStore')),
    ...(await import('./ownerPin')),
    ...(await import('./controlSums')),
    ...(await import('./signIn')),
    ...(await import('./staffActions')),
    ...(await import('./staffLock')),
    ...(await import('./systemDialogs')),
    ...(await import('@/ui/notices/showNotices')),
  }));
  onTestFinished(app.startSession());
  return { ...app, staff: () => app.session.get().activeStaff?.fullName };
}

async function runSession(device: Device) {
  const app = await startApp(device);
  await vi.waitUntil(() => app.session.get().adminPinStatus === 'ready', 10_000);
  return app;
}

it('renews a token that the web API no longer accepts, and keeps its register', async () => {
  const restaurant = await newRestaurant();
  const expired = await restaurant.control<TestRestaurant['session']>('new-session', {
    accountId: restaurant.ownerId,
    lifeSeconds: -60,
  });
  // The tablet's clock is behind, so to it the token still looks good.
  const session = { ...expired, expires_at: restaurant.session.expires_at };
  const device = await signedInDevice(restaurant);
  for (const key of device.secureStore.keys()) device.secureStore.set(key, JSON.stringify(session));

  const app = await runSession(device);
  expect(app.session.get()).toMatchObject({
    status: 'signedIn',
    activeRegister: { id: device.register.registerId },
  });
});

it('signs out at once or not at all, however long the renewal of its token has to wait', async () => {
  const restaurant = await newRestaurant();
  const device = await signedInDevice(restaurant);
  const { pin } = device.register.staff;
  const app = await runSession(device);
  const expired = await restaurant.control('new-session', {
    accountId: restaurant.ownerId,
    lifeSeconds: -60,
  });
  for (const key of device.secureStore.keys()) device.secureStore.set(key, JSON.stringify(expired));
  device.online.set(false);
  await expect(app.authenticateStaff(pin)).rejects.toThrow();
  await expect(app.signOut()).rejects.toThrow();
  device.online.set(true);
  await app.authenticateStaff(pin);
  // By now it would have been made.
  await app.authenticateStaff(pin);
});

it('starts on a full disk', async () => {
  const device = await signedInDevice(await newRestaurant());
  await runSession(device);
  vi.spyOn(device.keyValue, 'set').mockImplementation(() => {
    throw new Error('database or disk is full');
  });
  const app = await runSession(device);
  await expect.poll(() => app.session.get().activeRegister?.id).toBe(device.register.registerId);
});

it.each(['at start-up', 'during service'])('signs out when a renewal is refused %s', async (when) => {
  const restaurant = await newRestaurant();
  const device = await signedInDevice(restaurant);
  const kept = new Map(device.keyValue);
  let app = await runSession(device);
  await restaurant.sql('delete from auth.sessions where user_id = $1', [restaurant.ownerId]);
  // As after the backend's data was replaced: by the tablet's clock, the token has most of its hour left.
  const spoilt = JSON.stringify({ ...restaurant.session, access_token: 'signed.with.another-key' });
  for (const key of device.secureStore.keys()) device.secureStore.set(key, spoilt);

  if (when === 'at start-up') app = await startApp(device);
  else await expect(app.authenticateStaff(device.register.staff.pin)).rejects.toThrow('Sign in again.');
  await expect.poll(() => app.session.get().status, { timeout: 10_000 }).toBe('signedOut');
  expect([device.secureStore.size, device.keyValue]).toEqual([0, kept]);
});

it('has what staff must see to up again after a session that the backend has ended', async () => {
  const restaurant = await newRestaurant();
  const device = await signedInDevice(restaurant);
  const app = await runSession(device);
  app.showNotices([{ kind: 'error', lasting: true, title: 'Burrata not added' }]);
  for (const key of device.secureStore.keys())
    device.secureStore.set(key, JSON.stringify({ ...restaurant.session, access_token: 'ended' }));
  await restaurant.sql('delete from auth.sessions where user_id = $1', [restaurant.ownerId]);
  await expect(app.authenticateStaff('')).rejects.toThrow('Sign in again.');
  await expect.poll(() => app.session.get().status).toBe('signedOut');

  const challenge = (await app.requestAdminCode(restaurant.ownerEmail)) as { challenge: string };
  const [message] = await restaurant.control<{ text: string }[]>('outbox', { to: restaurant.ownerEmail });
  await app.verifyAdmin(challenge.challenge, /\d{6}/.exec(message!.text)![0]);
  expect(app.noticeStore.get()).toMatchObject([{ title: 'Burrata not added' }]);
});

it('reads the state of the day again until it is known', async () => {
  const device = await signedInDevice(await newRestaurant({ columns: { currency: 'EUR' } }));
  const mend = device.failRequests('get_pos_register_state');
  const logged = vi.spyOn(console, 'error').mockImplementation(mend);
  onTestFinished(() => logged.mockRestore());

  const app = await runSession(device);
  await expect
    .poll(app.session.get, { timeout: 15_000 })
    .toMatchObject({ registerStatus: 'open', locationCurrency: 'EUR' });
});

it('locks when the app is left, but not while a dialog of its own is in front', async () => {
  const device = await signedInDevice(await newRestaurant());
  const app = await runSession(device);
  await app.authenticateStaff(device.register.staff.pin);

  const endPermission = app.beginSystemDialog();
  device.setAppState('background');
  device.setAppState('active');
  endPermission();
  expect(app.staff()).toBe('Maya Patel');

  const [endFirst, endSecond] = [app.beginSystemDialog(), app.beginSystemDialog()];
  device.setAppState('background');
  endFirst();
  endFirst();
  expect(app.staff()).toBe('Maya Patel');
  endSecond();
  await expect.poll(app.staff, { timeout: 10_000 }).toBeUndefined();
});

it.each([
  ['stays unlocked', 300, 'Maya Patel'],
  ['locks, though no timer ran meanwhile,', 60_000, undefined],
])('%s when the app is back %d ms after a dialog’s answer', async (_, awayMs, staff) => {
  const device = await signedInDevice(await newRestaurant());
  const app = await runSession(device);
  await app.authenticateStaff(device.register.staff.pin);
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());

  const goOn = vi.fn();
  const asking = app.duringSystemDialog(async () => device.setAppState('background')).then(goOn);
  await vi.waitUntil(() => !app.systemDialogPending());
  expect(goOn).not.toHaveBeenCalled();
  vi.setSystemTime(Date.now() + awayMs);
  device.setAppState('active');
  await asking;
  expect(app.staff()).toBe(staff);
});

it.each([
  { what: 'stays locked when the app is left', staff: undefined },
  { what: 'stays locked when the app is left and woken', isWoken: true, staff: undefined },
  { what: 'is unlocked when a dialog of its own comes up', hasDialog: true, staff: 'Maya Patel' },
])('$what while the unlock is on its way', async ({ isWoken, hasDialog, staff }) => {
  const device = await signedInDevice(await newRestaurant());
  const app = await runSession(device);
  const answer = device.holdNextAnswer('perform_pos_register_staff_action');
  const unlock = app.authenticateStaff(device.register.staff.pin);
  await answer.held;
  if (hasDialog) app.beginSystemDialog();
  device.setAppState('background');
  if (isWoken) device.setAppState('active');
  answer.release();
  await unlock;
  device.setAppState('active');
  expect(app.staff()).toBe(staff);
});

it('checks the owner PIN again after a failure', async () => {
  const device = await signedInDevice(await newRestaurant());
  device.loseNextAnswer('setup_pos_owner_pin');
  device.loseNextAnswer('setup_pos_owner_pin');
  const app = await startApp(device);
  for (const status of ['error', 'ready']) {
    await expect.poll(() => app.session.get().adminPinStatus, { timeout: 15_000 }).toBe(status);
  }
});

it('finds out what became of the day after a lost answer, and after another register has closed it', async () => {
  const restaurant = await newRestaurant();
  const device = await signedInDevice(restaurant);
  const { pin } = device.register.staff;
  const app = await runSession(device);
  /** By the time that staff read of the failure. */
  const isKnown = (state: object) => expect(app.session.get()).toMatchObject(state);

  device.loseNextAnswer('perform_pos_register_staff_action');
  await expect(app.authenticateStaff(pin, 'close_register')).rejects.toThrow();
  isKnown({ registerStatus: 'closed', heldStage: { stage: 'closing' } });
  device.loseNextAnswer('record_pos_control_sum');
  await expect(app.recordControlSum(100)).rejects.toThrow();
  isKnown({ heldStage: { stage: 'closeout_summary' } });
  device.loseNextAnswer('acknowledge_pos');
  await expect(app.completeCloseoutReport()).rejects.toThrow();
  isKnown({ heldStage: null });

  await app.authenticateStaff(pin);
  const bar = await openRegister(restaurant, { deviceId: 'another-tablet', name: 'Bar', dayOpen: false });
  await restaurant.rpc('perform_pos_register_staff_action', {
    ...bar.at,
    p_pin: pin,
    p_action: 'close_register',
    p_occurred_at: null,
  });
  await expect(app.recordControlSum(100)).rejects.toThrow('no cash count');
  isKnown({ registerStatus: 'closed', heldStage: { registerId: bar.registerId } });
});

it('opens the next day once another register was first to close this one', async () => {
  const restaurant = await newRestaurant();
  const device = await signedInDevice(restaurant);
  const app = await runSession(device);
  const { pin } = device.register.staff;
  const bar = await openRegister(restaurant, { deviceId: 'another-tablet', name: 'Bar' });
  app.requestRegisterClose();
  const close = { p_pin: pin, p_action: 'close_register' };
  await restaurant.rpc('perform_pos_register_staff_action', { ...bar.at, ...close });
  expect(await app.authenticateStaff(pin, 'close_register')).toMatchObject({
    eventTitle: 'Register already closed',
  });
  // The next PIN is not taken for another try to close it.
  expect(app.session.get().staffLockAction).toBe('unlock');
});

it('leaves the next day to staff when, with its PIN off, it was restarted during a closeout', async () => {
  const restaurant = await newRestaurant();
  const device = await signedInDevice(restaurant);
  await restaurant.control('switches', { pinDisabled: true });
  await (await runSession(device)).authenticateStaff('', 'close_register');

  const app = await runSession(device);
  await expect.poll(() => app.session.get().heldStage?.stage).toBe('closing');
  await app.recordControlSum(10_000);
  await app.completeCloseoutReport();
  // The owner is signed in by itself in the next turn, if at all.
  await new Promise((next) => setTimeout(next));
  expect(await app.authenticateStaff('', 'close_register')).toMatchObject({
    eventTitle: 'Register already closed',
  });
});

it('offers another account to one whose location has no register for it any more', async () => {
  const restaurant = await newRestaurant();
  const device = await signedInDevice(restaurant);
  device.beforeRequests('assign_pos_register', () =>
    restaurant.sql('delete from private.memberships where restaurant_id = $1', [restaurant.restaurantId]),
  );
  const app = await startApp(device);
  await expect.poll(() => app.session.get().isStartRefused, { timeout: 10_000 }).toBe(true);
  await app.signOut();
  expect(app.session.get().isStartRefused).toBe(false);
});

it('drops an unlock that is answered after a change of location', async () => {
  const first = await newRestaurant();
  const second = await newRestaurant({ ownerEmail: first.ownerEmail, columns: { currency: 'EUR' } });
  const device = await signedInDevice(first);
  const app = await runSession(device);
  const answer = device.holdNextAnswer('perform_pos_register_staff_action');

  const unlock = app.authenticateStaff(device.register.staff.pin);
  await app.selectRestaurant(app.session.get().restaurants.find(({ id }) => id === second.restaurantId)!);
  await vi.waitUntil(() => app.session.get().adminPinStatus === 'ready', 10_000);
  answer.release();

  await expect(unlock).rejects.toThrow('Location changed.');
  expect(app.session.get()).toMatchObject({
    activeStaff: null,
    registerStatus: 'closed',
    locationCurrency: 'EUR',
    deviceSetupComplete: false,
    // The name was given at the other location, and stays there.
    activeRegister: { name: 'Register 1' },
  });
});

it('takes the owner’s new PIN again after its answer was lost, but no other', async () => {
  const device = await signedInDevice(await newRestaurant({ only: [] }));
  const app = await startApp(device);
  await vi.waitUntil(() => app.session.get().adminPinStatus === 'required', 10_000);
  device.loseNextAnswer('setup_pos_owner_pin');
  await expect(app.saveAdminPin('1234')).rejects.toThrow();

  await expect(app.saveAdminPin('4321')).rejects.toThrow('already been set');
  await app.saveAdminPin('1234');
  expect(app.session.get().adminPinStatus).toBe('ready');
});
