import { expect, it } from 'vitest';
import type { Session } from '../../gateway/auth/auth';
import { connectDevice, createRestaurant, type TestRestaurant } from '../../testing/createRestaurant';
import { openRegister } from '../../testing/openRegister';
import { placeOnlineOrder } from '../../testing/placeOnlineOrder';
import { openSampleTab, sampleLine } from '../../testing/sampleTab';

async function registerAt(restaurant: TestRestaurant, device = restaurant.anotherDevice()) {
  const register = await openRegister(restaurant, { deviceId: device.deviceId, dayOpen: false });
  const { at, staff, registerId } = register;
  const row = async (name: string, args = {}) =>
    (await device.rpc<object[] | null>(name, { ...at, ...args }))?.[0];
  return {
    registerId,
    row,
    act: (p_action: string, p_pin = staff.pin, p_occurred_at?: string) =>
      row('perform_pos_register_staff_action', { p_pin, p_action, p_occurred_at }),
    count: (p_amount_minor: number) => row('record_pos_control_sum', { p_amount_minor }),
    state: () => row('get_pos_register_state', { p_register_id: undefined }),
    report: () => device.rpc('get_pos_closeout_report_v2', at),
    async sellForCash(amountMinor: number) {
      const tab = await openSampleTab(device, register, [sampleLine('Wine', amountMinor)]);
      await device.rpc('complete_pos_cash_payment_with_mode', {
        p_tab_id: tab.id,
        p_staff_id: tab.staffId,
        p_is_test: false,
        p_cash_received_amount: amountMinor,
        p_tip_amount: 0,
      });
    },
    async sellByLink() {
      const { id } = await openSampleTab(device, register);
      await device.api('/api/pos/paylink', { tabId: id, isTest: false, delivery: 'qr' });
      await restaurant.control('pay-link', { tabId: id });
    },
  };
}

const newRestaurant = () => createRestaurant({ only: ['team'], columns: { team_enabled: true } });

const daysOf = ({ sql, restaurantId }: TestRestaurant) =>
  sql(
    `select status, control_sum_stage as stage, opening_amount::float as opening, closing_amount::float as closing
     from pos_register_days where restaurant_id = $1 order by opened_at`,
    [restaurantId],
  );

it('answers every step of a day the same when it is repeated, and stores it once', async () => {
  const restaurant = await newRestaurant();
  const till = await registerAt(restaurant);
  const steps: [() => Promise<unknown>, object | undefined][] = [
    [() => till.act('unlock'), { day_started: true, register_status: 'open' }],
    [() => till.count(5_000), { control_sum_stage: 'opening' }],
    [() => till.act('close_register'), { event_title: 'Register closed', register_status: 'closed' }],
    [() => till.row('cancel_pos_closeout'), undefined],
    [() => till.act('close_register'), { event_title: 'Register closed' }],
    [() => till.count(999_999_999_999), { control_sum_stage: 'closing' }],
    [() => till.row('acknowledge_pos_closeout_report'), undefined],
  ];
  for (const [step, answer] of steps) {
    const first = await step();
    expect(first).toEqual(answer && expect.objectContaining(answer));
    expect(await step()).toEqual(first);
  }
  expect(await daysOf(restaurant)).toEqual([
    { status: 'closed', stage: null, opening: 5_000, closing: 999_999_999_999 },
  ]);
});

it('never takes a closing count for the opening one after a cancellation whose answer was lost', async () => {
  const restaurant = await newRestaurant();
  const till = await registerAt(restaurant);
  await till.act('unlock');
  await till.count(5_000);
  await till.act('close_register');
  await till.row('cancel_pos_closeout');

  await expect(till.count(84_250)).rejects.toThrow('Press Cancel');
  expect(await daysOf(restaurant)).toEqual([{ status: 'open', stage: null, opening: 5_000, closing: null }]);
});

it('opens one day when two registers unlock at once, and keeps each count at its register', async () => {
  const restaurant = await newRestaurant();
  const [bar, door] = [await registerAt(restaurant), await registerAt(restaurant)];
  await Promise.all([bar.act('unlock'), door.act('unlock')]);
  expect(await daysOf(restaurant)).toHaveLength(1);

  await bar.act('close_register');
  await expect(door.count(100)).rejects.toThrow('no cash count');
  await expect(door.act('unlock')).rejects.toThrow('being closed');

  expect(await door.state()).toMatchObject({
    cash_register_id: bar.registerId,
    control_sum_stage: 'closing',
  });
});

it('has any register finish, after half an hour, what waits for a count at a broken one', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'menu'], columns: { team_enabled: true } });
  const [broken, door] = [await registerAt(restaurant), await registerAt(restaurant)];
  const waiting = (stage: string | null) => ({
    cash_register_id: stage && door.registerId,
    control_sum_stage: stage,
  });
  const halfAnHour = () => restaurant.advanceClock(30 * 60_000);

  await broken.act('unlock');
  expect(await door.act('unlock')).toMatchObject({ day_started: false });
  // What is paid online is in no drawer.
  await placeOnlineOrder(restaurant);
  await door.sellByLink();
  await halfAnHour();
  expect(await door.act('unlock')).toMatchObject({ day_started: true });
  expect(await broken.act('unlock')).toMatchObject({ day_started: false });
  await door.count(5_000);

  await broken.act('close_register');
  await expect(door.act('unlock')).rejects.toThrow('being closed');
  await halfAnHour();
  await expect(door.act('unlock')).rejects.toThrow('closeout to finish');
  expect(await door.state()).toMatchObject(waiting('closing'));
  await door.count(7_000);
  await expect(broken.count(9_000)).rejects.toThrow('no cash count');
  expect(await door.report()).toMatchObject({ opening_float_minor: 5_000, actual_cash_minor: 7_000 });
  await door.row('acknowledge_pos_closeout_report');

  await broken.act('unlock');
  await broken.count(7_000);
  await broken.act('close_register');
  await broken.count(8_000);
  await halfAnHour();
  expect(await door.state()).toMatchObject(waiting('closeout_summary'));
  expect(await door.report()).toMatchObject({ actual_cash_minor: 8_000 });
  await door.row('acknowledge_pos_closeout_report');
  expect(await door.state()).toMatchObject(waiting(null));
  expect(await door.act('unlock')).toMatchObject({ day_started: true });
});

it('expects no amount in a drawer whose opening count nobody made', async () => {
  const restaurant = await newRestaurant();
  const [bar, door] = [await registerAt(restaurant), await registerAt(restaurant)];
  await bar.act('unlock');
  await door.sellForCash(700);
  await restaurant.advanceClock(30 * 60_000);
  expect(await door.act('unlock')).toMatchObject({ day_started: false });
  await door.act('close_register');
  await door.count(5_700);
  expect(await door.report()).toMatchObject({
    cash_sales_minor: 700,
    opening_float_minor: null,
    expected_cash_minor: null,
    cash_difference_minor: null,
  });
});

it('takes an empty PIN only on a register without PINs, or from a delegate', async () => {
  const restaurant = await newRestaurant();
  const { restaurantId } = restaurant;
  const [open, guarded] = [await registerAt(restaurant), await registerAt(restaurant)];
  await restaurant.control('switches', { registerId: open.registerId, pinDisabled: true });
  expect(await open.act('unlock', '')).toMatchObject({ staff_id: restaurant.ownerStaffId });
  expect(await guarded.act('unlock', '')).toBeUndefined();

  const emptyPin = { p_restaurant_id: restaurantId, p_pin: '' };
  expect(await restaurant.rpc('verify_staff_pos_pin', emptyPin)).toEqual([]);
  const accountId = await restaurant.control('new-reseller', {
    email: `partner-${restaurantId}@korvel.test`,
    password: 'secret',
    name: 'Northgate',
    restaurantIds: [restaurantId],
  });
  const session = await restaurant.control<Session>('new-session', { accountId });
  const delegate = connectDevice(restaurant.url, session.access_token);
  expect(await delegate.rpc('verify_staff_pos_pin', emptyPin)).toMatchObject([{ role_name: 'Reseller' }]);
  await expect((await registerAt(restaurant, delegate)).act('close_register')).rejects.toThrow(
    'restaurant staff',
  );
});

it('opens a register without PINs also while its owner has a break', async () => {
  const restaurant = await newRestaurant();
  const [counter, bar] = [await registerAt(restaurant), await registerAt(restaurant)];
  await restaurant.control('switches', { registerId: counter.registerId, pinDisabled: true });
  await counter.act('unlock', '');
  await counter.count(0);
  const { ownerPin } = restaurant.seeded.team;
  for (const action of ['clock_in', 'toggle_break']) await bar.act(action, ownerPin);
  expect(await bar.act('unlock', ownerPin)).toMatchObject({ event_title: 'On a break' });
  expect(await counter.act('unlock', '')).toMatchObject({
    event_title: 'Staff login',
    attendance_status: 'clocked_in',
  });
});

it('counts wrong PINs past right ones and other device ids, and locks only that tablet, for a minute', async () => {
  const restaurant = await newRestaurant();
  const session = await restaurant.control<Session>('new-session', { accountId: restaurant.ownerId });
  const otherTablet = await registerAt(restaurant, connectDevice(restaurant.url, session.access_token));
  const [guessing, disguised] = [await registerAt(restaurant), await registerAt(restaurant)];
  const wait = () =>
    restaurant.rpc('get_pos_pin_retry_after_seconds', { p_restaurant_id: restaurant.restaurantId });

  await Promise.all([1, 2, 3, 4, 5, 6, 7, 8, 9].map((digit) => guessing.act('unlock', `000${digit}`)));
  expect(await guessing.act('unlock')).toBeDefined();
  await disguised.act('unlock', '0010');
  expect(await guessing.act('unlock')).toBeUndefined();
  expect(await otherTablet.act('unlock')).toBeDefined();

  for (const pin of ['0011', '0012']) {
    await restaurant.advanceClock(60_000);
    expect(await guessing.act('unlock')).toBeDefined();
    await guessing.act('unlock', pin);
    expect(await wait()).toBeGreaterThan(0);
  }
  await restaurant.advanceClock(11 * 60_000);
  await guessing.act('unlock', '0013');
  expect(await wait()).toBe(0);
});

it('counts a wrong PIN also when the caller insists on one row, which it does not get', async () => {
  const { client, rpc, restaurantId } = await newRestaurant();
  const at = { p_restaurant_id: restaurantId };
  for (let guess = 1000; guess < 1010; guess++) {
    const answer = await client.rpc('verify_staff_pos_pin', { ...at, p_pin: String(guess) }).single();
    expect(answer.status).toBe(406);
  }
  expect(await rpc('get_pos_pin_retry_after_seconds', at)).toBeGreaterThan(0);
});

it('never replaces the owner’s PIN, nor tells it from a wrong one in doing so', async () => {
  const { rpc, restaurantId } = await createRestaurant({ only: [] });
  const call = (name: string, p_pin: string) => rpc(name, { p_restaurant_id: restaurantId, p_pin });
  await call('setup_pos_owner_pin', '1234');
  for (const pin of ['8888', '1234'])
    await expect(call('setup_pos_owner_pin', pin)).rejects.toThrow('already been set');
  expect(await call('verify_pos_admin_pin', '1234')).toBe(true);
});

it('refuses shift times that cannot be', async () => {
  const restaurant = await newRestaurant();
  const till = await registerAt(restaurant);
  const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString();
  await expect(till.act('toggle_break')).rejects.toThrow('Clock in before');
  await expect(till.act('clock_in', undefined, inHours(1))).rejects.toThrow('future');
  await till.act('clock_in', undefined, inHours(-3));
  await expect(till.act('clock_out', undefined, inHours(-4))).rejects.toThrow('after the start');
  await till.act('clock_out', undefined, inHours(-1));
  await expect(till.act('clock_in', undefined, inHours(-2))).rejects.toThrow('after the end');
});

it('names the day of a shift that was not ended yesterday', async () => {
  const restaurant = await createRestaurant({
    only: ['team'],
    columns: { team_enabled: true },
    now: '2026-06-11T17:00:00+01:00',
  });
  const till = await registerAt(restaurant);
  expect(await till.act('clock_in')).toMatchObject({ event_message: 'Maya Patel at 17:00' });
  await restaurant.advanceClock(16 * 3_600_000);
  expect(await till.act('clock_in')).toMatchObject({ event_message: 'Maya Patel since 17:00 on 11 Jun' });
});
