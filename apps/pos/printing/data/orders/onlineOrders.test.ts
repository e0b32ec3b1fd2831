import { createRestaurant, type TestRestaurant } from '@backend/testing/createRestaurant';
import { openRegister } from '@backend/testing/openRegister';
import { openSampleTab } from '@backend/testing/sampleTab';
import { expect, onTestFinished, test, vi } from 'vitest';
import { automaticOnlineDocument } from '../../model/documents/onlineOrderDocument';
import { receiptDocument } from '../../model/documents/orderDocuments';
import { printingDevice } from '../../testing/printingDevice';
import { sampleOrder, samplePayment } from '../../testing/sampleOrder';

async function placeOrder({ sql, restaurantId }: TestRestaurant, columns = {}, configuration_snapshot = {}) {
  const order = { order_number: '7', order_source: 'storefront', fulfillment_type: 'pickup', ...columns };
  const [placed] = await sql.insert('orders', [{ restaurant_id: restaurantId, ...order }]);
  const item = { order_id: placed!.id, title_snapshot: 'Soup', configuration_snapshot };
  await sql.insert('order_items', [{ restaurant_id: restaurantId, ...item }]);
  return placed!.id as string;
}

test('only unclaimed guest orders of the asked mode are listed, with the variations that they name', async () => {
  const restaurant = await createRestaurant({ only: ['menu'] });
  const { app, id } = await printingDevice({}, restaurant);
  const [size] = await restaurant.sql<{ id: string }>(
    'select id, title from variations where restaurant_id = $1',
    [id],
  );
  const live = await placeOrder(
    restaurant,
    {},
    { modifiers: [{ nestedItem: { variations: [{ variationId: size!.id }] } }] },
  );
  const practice = await placeOrder(restaurant, { is_test: true });
  const declined = await placeOrder(restaurant, { status: 'declined' });
  await placeOrder(restaurant, { order_source: 'pos' });

  expect(await app.listOnlineReceipts(id, false)).toMatchObject({
    orders: [{ id: live }],
    variations: [size],
    groups: [{}],
  });
  expect((await app.listOnlineReceipts(id, true)).orders).toMatchObject([{ id: practice }]);
  const claims = [live, live, practice, declined].map((orderId) =>
    app.claimOnlineReceipt(id, false, orderId),
  );
  expect(await Promise.all(claims)).toEqual([true, true, false, false]);
  const forAnother = `/api/pos/receipts?restaurant=${id}&test=false&device=${crypto.randomUUID()}`;
  expect(await restaurant.api(forAnother)).toMatchObject({ orders: [] });
  // The winner may have missed its answer, so it is offered the order for a little longer.
  expect((await app.listOnlineReceipts(id, false)).orders).toMatchObject([{ id: live }]);
  await restaurant.sql(
    "update private.ticket_claims set since = since - interval '1 minute' where order_id = $1",
    [live],
  );
  expect((await app.listOnlineReceipts(id, false)).orders).toEqual([]);

  const stranger = await createRestaurant({ only: [] });
  await expect(stranger.api(`/api/pos/receipts?restaurant=${id}&test=true&device=${live}`)).rejects.toThrow();
});

test('what guests order by the QR code of their table prints in the kitchen', async () => {
  const restaurant = await createRestaurant({ only: ['menu', 'floor'] });
  const till = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  await restaurant.control('order-by-qr', { table: 'T4' });
  onTestFinished(till.app.watchOnlineOrders(till.id, { onClaimed: vi.fn(), onStatus: vi.fn() }));
  await expect.poll(till.printed, { timeout: 10_000 }).toEqual([expect.stringMatching(/T4 #1.*Calamari/s)]);
});

test.each([false, true])(
  'the kitchen gets the ticket of a link that is paid while its till sleeps, or is cut off as it hears, and no other when that wakes (a tablet that took it has died: %s)',
  async (isTaken) => {
    const restaurant = await createRestaurant({ only: ['team'] });
    const { restaurantId, api, control, rpc } = restaurant;
    const settings = { autoPrintOnline: false };
    const kitchen = await printingDevice({ kitchen: { roles: ['kitchen'], settings } }, restaurant);
    await kitchen.app.syncReceiptSettings(kitchen.id);
    const deviceId = kitchen.device.keyValue.get('korvel.pos-device-id.v1');
    const [register, printing] = [
      await openRegister(restaurant),
      await openRegister(restaurant, { deviceId, name: 'Kitchen' }),
    ];
    async function payLink(at = register) {
      const { id } = await openSampleTab(restaurant, at);
      await api('/api/pos/paylink', { tabId: id, isTest: false, delivery: 'qr' });
      await control('pay-link', { tabId: id });
      return id;
    }
    const tabId = await payLink();
    // Staff at the first of these print it themselves.
    for (const heardOf of [await payLink(), await payLink(printing)])
      await api(`/api/pos/paylink?tabId=${heardOf}`);
    expect((await kitchen.app.listOnlineReceipts(kitchen.id, false)).orders).toEqual([]);

    await restaurant.advanceClock(61_000);
    if (isTaken) {
      const orderId = await restaurant.sql.value('select id from orders where pos_tab_id = $1', [tabId]);
      await api(`/api/pos/receipts?restaurant=${kitchen.id}&test=false&device=${crypto.randomUUID()}`, {
        orderId,
      });
      await restaurant.advanceClock(61_000);
    }
    onTestFinished(kitchen.app.watchOnlineOrders(kitchen.id, { onClaimed: vi.fn(), onStatus: vi.fn() }));
    const PAID = expect.stringContaining('PAID');
    await expect.poll(kitchen.printed, { timeout: 10_000 }).toEqual([PAID, PAID]);
    const claim = { p_restaurant_id: restaurantId, p_tab_id: tabId };
    expect(await rpc('claim_pos_link_ticket', claim)).toBe(false);
  },
);

test('one device prints an online order and announces it once, also when its claim’s answer is lost', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const setUps = {
    mobile: { roles: ['kitchen' as const] },
    counter: { roles: ['receipt' as const], automaticReceipts: true },
  };
  const first = await printingDevice(setUps, restaurant);
  const second = await printingDevice(setUps, restaurant);
  const orderId = await placeOrder(restaurant);
  const feed = await first.app.listOnlineReceipts(first.id, false);
  const [kitchen, receipt] = (['kitchen', 'receipt'] as const).map((kind) =>
    automaticOnlineDocument(feed.orders[0]!, feed, kind),
  );
  const announce = vi.fn();

  first.device.answersToLose.push('/receipts', '/receipts');
  await first.app.printDocument(kitchen!, announce, [receipt!], false);
  await second.app.printDocument(kitchen!, announce, [receipt!], false);
  expect([await first.states(), await second.states()]).toEqual([
    ['blocked', 'blocked'],
    ['cancelled', 'cancelled'],
  ]);

  await first.restart();
  await first.rest();
  await first.app.resumeQueuedOnlinePrints(first.id, true, announce);
  expect(first.printed(), 'the pass for test orders').toEqual([]);
  await first.app.resumeQueuedOnlinePrints(first.id, false, announce);
  expect(await first.app.resumeOnlinePrint(first.id, orderId, announce)).toMatchObject({ state: 'sent' });
  expect([first.printed().length, second.printed().length, announce.mock.calls.length]).toEqual([2, 0, 1]);
});

test('staff hear once each time that the printer runs out of paper', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  const { onlinePrintPass } = await import('./onlinePrintPass');
  const listeners = { onClaimed: vi.fn(), onStatus: vi.fn() };
  const pass = () =>
    onlinePrintPass({
      restaurantId: till.id,
      isTest: false,
      signal: new AbortController().signal,
      ...listeners,
    });
  for (const printed of [0, 1]) {
    till.printers.set('kitchen', { paperOut: true });
    await placeOrder(restaurant);
    await pass();
    expect(till.app.noticeStore.get()).toMatchObject([{ title: 'Online printing' }]);
    till.app.clearNotices();
    await pass();
    expect([till.app.noticeStore.get(), till.printed().length]).toEqual([[], printed]);
    till.printers.set('kitchen', { paperOut: false });
    await till.rest();
    await pass();
  }
});

/** What a tablet's staff read of online orders after each pass. */
async function tellingPass(restaurantId: string) {
  const { onlinePrintPass } = await import('./onlinePrintPass');
  const { noticeStore } = await import('@/ui/notices/showNotices');
  const { signal } = new AbortController();
  const printing = { restaurantId, isTest: false, signal, onClaimed: vi.fn(), onStatus: vi.fn() };
  return async () => {
    await onlinePrintPass(printing);
    return noticeStore.get().map(({ title }) => title);
  };
}

test('a tablet without printers tells of each order that the one which prints them never came for, until it is accepted', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const kitchen = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  const waiter = await printingDevice({}, restaurant);
  const pass = await tellingPass(waiter.id);
  const orderIds = [
    await placeOrder(restaurant, { status: 'payment_confirmed' }),
    await placeOrder(restaurant, { status: 'payment_confirmed', order_number: '8' }),
  ];
  expect(await pass()).toEqual([]);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3 * 60_000 });
  onTestFinished(() => void vi.useRealTimers());
  expect(await pass(), 'where the kitchen works without printers').toEqual([]);
  await kitchen.app.syncReceiptSettings(kitchen.id);
  kitchen.device.kill();
  expect(await pass()).toEqual(['Online order #7', 'Online order #8']);
  const accept = { p_is_test: false, p_order_id: orderIds[0], p_expected_revision: 0, p_action: 'accept' };
  await restaurant.rpc('pos_kds_action', { p_restaurant_id: waiter.id, ...accept });
  expect(await pass()).toEqual(['Online order #8']);
});

test('every tablet tells of an order that staff are to accept, and have not', async () => {
  const restaurant = await createRestaurant({ only: ['menu'] });
  const till = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  const path = `/api/pos/delivery-settings?restaurant=${till.id}`;
  const { settings } = await restaurant.api<{ settings: object }>(path);
  await restaurant.api(path, { ...settings, auto_accept_pickup_orders: false });
  const orderId = await placeOrder(restaurant, { status: 'payment_confirmed' });
  const pass = await tellingPass(till.id);
  expect([await pass(), await till.printed()]).toEqual([[], []]);
  await restaurant.advanceClock(3 * 60_000);
  expect([await pass(), await till.printed()]).toEqual([['Online order #7'], []]);
  // A tablet that has yet to get this version takes every order that it is told of for one to print.
  expect(await till.app.claimOnlineReceipt(till.id, false, orderId)).toBe(false);
  const accept = { p_is_test: false, p_order_id: orderId, p_expected_revision: 0, p_action: 'accept' };
  await restaurant.rpc('pos_kds_action', { p_restaurant_id: till.id, ...accept });
  expect([await pass(), await till.printed()]).toEqual([[], [expect.anything()]]);
});

test('a ticket whose printer was out of paper is marked once its order may have been cooked', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  await placeOrder(restaurant);
  const feed = await till.app.listOnlineReceipts(till.id, false);
  till.printers.set('kitchen', { fault: 'not-sent' });
  await till.app.printDocument(automaticOnlineDocument(feed.orders[0]!, feed));
  await restaurant.sql('update orders set kds_completed_at = placed_at where restaurant_id = $1', [till.id]);
  till.printers.set('kitchen', { fault: 'none' });
  await till.rest();
  await till.app.resumeQueuedOnlinePrints(till.id, false, vi.fn());
  expect(till.printed()).toEqual([expect.stringContaining('POSSIBLE DUPLICATE')]);
});

test.each(['by hand', 'as it prints', 'as it prints, once there is paper'])(
  'an order that is accepted %s, long after it was placed, is not taken for an old one',
  async (accepted) => {
    const restaurant = await createRestaurant({ only: [] });
    const till = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
    const placed_at = new Date(Date.now() - 2 * 3_600_000);
    const orderId = await placeOrder(restaurant, { status: 'pending', placed_at });
    const order = { p_restaurant_id: till.id, p_is_test: false, p_order_id: orderId, p_expected_revision: 0 };
    if (accepted === 'by hand') await restaurant.rpc('pos_kds_action', { ...order, p_action: 'accept' });
    till.printers.set('kitchen', { paperOut: accepted.endsWith('paper') });
    const feed = await till.app.listOnlineReceipts(till.id, false);
    const print = () => till.app.printDocument(automaticOnlineDocument(feed.orders[0]!, feed));
    await print();
    till.printers.set('kitchen', { paperOut: false });
    await print();
    expect(till.printed()).toEqual([expect.not.stringContaining('POSSIBLE DUPLICATE')]);
  },
);

test('the watch prints the orders of the device’s mode, past one that it cannot print, and follows a change of mode', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice({ counter: {} }, restaurant);
  await placeOrder(restaurant, {
    payment_status: 'payment_confirmed',
    placed_at: new Date(Date.now() - 60_000),
  });
  await placeOrder(restaurant, {}, { note: 'Live' });
  await placeOrder(restaurant, { is_test: true }, { note: 'Practice' });
  const onStatus = vi.fn();
  const patiently = { timeout: 10_000 };

  onTestFinished(till.app.watchOnlineOrders(till.id, { onClaimed: vi.fn(), onStatus }));
  await expect.poll(() => onStatus.mock.lastCall?.[0], patiently).toContain('Payment details are missing.');
  expect(till.printed()).toEqual([expect.stringContaining('NOTE Live')]);

  await till.app.saveTestMode(till.id, true);
  await expect.poll(() => onStatus.mock.lastCall?.[0], patiently).toBe('');
  expect(till.printed().slice(1)).toEqual([expect.stringContaining('NOTE Practice')]);
});

test('staff hear that online orders cannot be had while the rest of the backend answers', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const { device, id } = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  const { onlinePrintPass } = await import('./onlinePrintPass');
  const onStatus = vi.fn();
  const signal = new AbortController().signal;
  const printing = { restaurantId: id, isTest: false, signal, onClaimed: vi.fn(), onStatus };
  const passOn = device.fetch;
  const unanswered = () => Promise.reject(new TypeError('Network request failed'));
  const answering = (status: number) => async () => Response.json({ error: 'Not now.' }, { status });
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  for (const [ms, outage] of [
    [0, unanswered],
    [15_000, answering(500)],
    [20_000, answering(429)],
  ] as const) {
    expect(onStatus).not.toHaveBeenCalled();
    vi.setSystemTime(Date.now() + ms);
    device.fetch = outage;
    await onlinePrintPass(printing);
  }
  device.fetch = passOn;
  await onlinePrintPass(printing);
  expect(onStatus.mock.calls).toEqual([[expect.stringContaining('disconnected')], ['']]);

  // The first request after a known outage may fail, too.
  const { isPosOffline, reportPosConnected, subscribePosConnection } = await import(
    '@/app/backend/posConnection'
  );
  onTestFinished(subscribePosConnection(() => {}));
  device.fetch = unanswered;
  await onlinePrintPass(printing);
  await vi.waitUntil(isPosOffline, 15_000);
  vi.setSystemTime(Date.now() + 3_600_000);
  await onlinePrintPass(printing);
  reportPosConnected();
  await onlinePrintPass(printing);
  expect(onStatus).toHaveBeenCalledTimes(2);
});

test('a Bluetooth printer that does not answer holds up no online order on USB', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice({ mobile: {}, counter: {} }, restaurant);
  till.printers.set('mobile', { fault: 'stall' });
  onTestFinished(till.app.watchOnlineOrders(till.id, { onClaimed: vi.fn(), onStatus: vi.fn() }));
  for (const count of [1, 2]) {
    await placeOrder(restaurant);
    await expect.poll(() => till.printed('counter'), { timeout: 20_000 }).toHaveLength(count);
  }
});

test('a device that prints only customer copies leaves an order to the one that prints its kitchen ticket', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const watch = ({ app, id }: Awaited<ReturnType<typeof printingDevice>>) =>
    onTestFinished(app.watchOnlineOrders(id, { onClaimed: vi.fn(), onStatus: vi.fn() }));
  const counter = await printingDevice(
    { counter: { roles: ['receipt'], automaticReceipts: true } },
    restaurant,
  );
  const kitchen = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  watch(counter);
  await placeOrder(restaurant);
  await new Promise((resolve) => setTimeout(resolve, 2_000));
  watch(kitchen);
  await expect.poll(() => kitchen.printed(), { timeout: 10_000 }).toHaveLength(1);

  // Its ticket is still owed, however long the kitchen's printer stays away.
  await kitchen.app.syncReceiptSettings(kitchen.id);
  kitchen.printers.unplug('kitchen');
  await placeOrder(restaurant);
  await new Promise((resolve) => setTimeout(resolve, 2_000));
  expect(await kitchen.states(), 'while another could print it').toEqual(['sent']);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 20_000 });
  onTestFinished(() => void vi.useRealTimers());
  await placeOrder(restaurant);
  await expect.poll(() => counter.printed(), { timeout: 10_000 }).toHaveLength(1);
  kitchen.printers.plugIn('kitchen', { permitted: true });
  await placeOrder(restaurant);
  await expect.poll(() => kitchen.printed(), { timeout: 10_000 }).toHaveLength(4);
});

test('an online order moves on to a device that can print it, once its own has found the printer away', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const bar = await printingDevice(
    { mobile: { roles: ['kitchen'] }, counter: { roles: ['receipt'], automaticReceipts: true } },
    restaurant,
  );
  const kitchen = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  const { onlinePrintPass } = await import('./onlinePrintPass');
  const onClaimed = vi.fn();
  const signal = new AbortController().signal;
  const passOf = ({ id }: typeof bar) =>
    onlinePrintPass({ restaurantId: id, isTest: false, signal, onClaimed, onStatus: vi.fn() });
  bar.printers.unplug('mobile');
  await placeOrder(restaurant);
  onTestFinished(bar.app.watchOnlineOrders(bar.id, { onClaimed, onStatus: vi.fn() }));
  await expect.poll(bar.states, { timeout: 10_000 }).toEqual(['blocked', 'sent']);
  await bar.rest();
  await bar.app.resumeQueuedOnlinePrints(bar.id, false, onClaimed);
  expect(onClaimed, 'at each attempt').toHaveBeenCalledTimes(1);

  await placeOrder(restaurant);
  await new Promise((resolve) => setTimeout(resolve, 2_000));
  await passOf(kitchen);
  expect(kitchen.printed()).toHaveLength(2);

  bar.printers.plugIn('mobile', { permitted: true });
  await bar.rest();
  await bar.app.resumeQueuedOnlinePrints(bar.id, false, onClaimed);
  expect([await bar.states(), bar.printed('mobile')]).toEqual([['cancelled', 'sent'], []]);
});

test('an order goes to a printer that has paper again, though another without asks for it as often', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  const orderId = await placeOrder(restaurant);
  const { onlinePrintPass } = await import('./onlinePrintPass');
  const signal = new AbortController().signal;
  const pass = () =>
    onlinePrintPass({ restaurantId: till.id, isTest: false, signal, onClaimed: vi.fn(), onStatus: vi.fn() });
  till.printers.set('kitchen', { paperOut: true });
  await pass();
  const claim = 'select state from private.ticket_claims where order_id = $1';
  await expect.poll(() => restaurant.sql.value(claim, [orderId])).toBe('returned');
  till.printers.set('kitchen', { paperOut: false });
  await pass();

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 20_000 });
  onTestFinished(() => void vi.useRealTimers());
  const rival = crypto.randomUUID();
  const passOn = till.device.fetch;
  till.device.fetch = async (url, init) => {
    if (url.includes('/api/pos/receipts') && init?.body)
      await restaurant.api(`/api/pos/receipts?restaurant=${till.id}&test=false&device=${rival}`, { orderId });
    return passOn(url, init);
  };
  await pass();
  till.device.fetch = passOn;
  await restaurant.rpc('release_pos_online_receipt', { p_order_id: orderId, p_device_id: rival });
  expect(till.printed()).toEqual([]);
  await pass();
  expect(till.printed()).toHaveLength(1);
});

test('a customer copy that prints does not keep the order from a kitchen whose printer works', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice(
    { kitchen: { roles: ['kitchen'] }, counter: { roles: ['receipt'], automaticReceipts: true } },
    restaurant,
  );
  const orderId = await placeOrder(restaurant);
  const feed = await till.app.listOnlineReceipts(till.id, false);
  const [ticket, copy] = (['kitchen', 'receipt'] as const).map((kind) =>
    automaticOnlineDocument(feed.orders[0]!, feed, kind),
  );
  till.printers.unplug('kitchen');
  // Given back again with the ticket's next attempt.
  till.device.answersToLose.push('release_pos_online_receipt');
  await till.app.printDocument(ticket!, vi.fn(), [copy!], false);
  expect(await till.states()).toEqual(['blocked', 'sent']);
  await expect.poll(() => till.device.answersToLose).toEqual([]);
  await restaurant.sql("update private.ticket_claims set state = 'kept' where order_id = $1", [orderId]);
  await till.rest();
  await till.app.resumeQueuedOnlinePrints(till.id, false, vi.fn());
  const path = `/api/pos/receipts?restaurant=${till.id}&test=false&device=${crypto.randomUUID()}`;
  await expect.poll(() => restaurant.api(path, { orderId })).toEqual({ claimed: true });
});

test('a customer copy that was printing as its tablet was killed is left to staff, also after the order was given back', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice(
    { mobile: { roles: ['kitchen'] }, counter: { roles: ['receipt'], automaticReceipts: true } },
    restaurant,
  );
  await placeOrder(restaurant);
  const feed = await till.app.listOnlineReceipts(till.id, false);
  const [ticket, copy] = (['kitchen', 'receipt'] as const).map((kind) =>
    automaticOnlineDocument(feed.orders[0]!, feed, kind),
  );
  till.printers.unplug('mobile');
  till.printers.set('counter', { fault: 'stall' });
  void till.app.printDocument(ticket!, vi.fn(), [copy!], false);
  const claims = () => till.query('SELECT batch_key FROM online_print_claims');
  await expect.poll(claims).toHaveLength(1);
  await till.rest();
  void till.app.resumeQueuedOnlinePrints(till.id, false, vi.fn());
  await expect.poll(claims).toEqual([{ batch_key: null }]);
  await expect.poll(till.states).toEqual(['blocked', 'sending']);
  till.device.kill();
  await till.restart();
  expect(await till.states()).toEqual(['blocked', 'unknown']);
});

test.each([{ next: 'is answered' }, { next: 'fails on the way', code: '57014' }])(
  'an order that was given back prints where it is claimed next, also if the answer to that was lost and the next $next',
  async ({ code }) => {
    const restaurant = await createRestaurant({ only: [] });
    const till = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
    const orderId = await placeOrder(restaurant);
    const device = crypto.randomUUID();
    const claimElsewhere = () =>
      restaurant.api(`/api/pos/receipts?restaurant=${till.id}&test=false&device=${device}`, { orderId });
    const feed = await till.app.listOnlineReceipts(till.id, false);

    till.printers.set('kitchen', { fault: 'not-sent' });
    till.device.answersToLose.push('release_pos_online_receipt');
    await till.app.printDocument(automaticOnlineDocument(feed.orders[0]!, feed));
    await expect.poll(claimElsewhere).toEqual({ claimed: true });
    till.printers.set('kitchen', { fault: 'none' });
    const realFetch = till.device.fetch;
    if (code)
      till.device.fetch = async (url, init) => {
        if (!url.includes('release_pos_online_receipt')) return realFetch(url, init);
        till.device.fetch = realFetch;
        return Response.json({ code, message: 'canceling statement' }, { status: 500 });
      };
    for (const _ of Array(2)) {
      await till.rest();
      await till.app.resumeQueuedOnlinePrints(till.id, false, vi.fn());
    }
    expect([await till.states(), till.printed()]).toEqual([['cancelled'], []]);

    await restaurant.rpc('release_pos_online_receipt', { p_order_id: orderId, p_device_id: device });
    await till.app.resumeOnlinePrint(till.id, orderId, vi.fn());
    expect([await till.states(), till.printed().length]).toEqual([['sent'], 1]);
  },
);

test('an order that was given back is marked where it prints late, if the tablet that took it has fallen silent', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  const orderId = await placeOrder(restaurant);
  const path = `/api/pos/receipts?restaurant=${till.id}&test=false&device=${crypto.randomUUID()}`;
  const feed = await till.app.listOnlineReceipts(till.id, false);
  till.printers.unplug('kitchen');
  await till.app.printDocument(automaticOnlineDocument(feed.orders[0]!, feed));
  await expect.poll(() => restaurant.api(path, { orderId })).toEqual({ claimed: true });

  await restaurant.advanceClock(61_000);
  till.printers.plugIn('kitchen', { permitted: true });
  await till.rest();
  // Before it has asked which orders are free, as on a tablet that wakes.
  await till.app.resumeQueuedOnlinePrints(till.id, false, vi.fn());
  expect(till.printed()).toEqual([expect.stringContaining('POSSIBLE DUPLICATE')]);
});

test.each([
  { status: 404, code: 'PGRST202' },
  { status: 400, code: 'P0001' },
])(
  'an order whose printer was away prints here later, if the backend takes none back ($code) and grants one claim each',
  async ({ status, code }) => {
    const restaurant = await createRestaurant({ only: [] });
    const till = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
    const orderId = await placeOrder(restaurant);
    const feed = await till.app.listOnlineReceipts(till.id, false);
    let claims = 0;
    let releases = 0;
    till.device.fetch = async (url, init) => {
      if (url.includes('release_pos_online_receipt')) {
        if (++releases === 1) throw new TypeError('Failed to fetch');
        return Response.json({ code, message: 'No' }, { status });
      }
      const isLateClaim = url.includes('/api/pos/receipts') && init?.body && ++claims > 1;
      return isLateClaim ? Response.json({ claimed: false }) : fetch(url, init);
    };

    till.printers.set('kitchen', { paperOut: true });
    await till.app.printDocument(automaticOnlineDocument(feed.orders[0]!, feed));
    await expect.poll(() => releases).toBe(1);
    till.printers.set('kitchen', { paperOut: false });
    await till.rest();
    await till.app.resumeOnlinePrint(till.id, orderId, vi.fn());
    expect([await till.states(), till.printed().length]).toEqual([['sent'], 1]);
  },
);

test.each([
  { since: 'stays silent', printed: [expect.stringMatching(/POSSIBLE DUPLICATE.*Soup/s)] },
  {
    since: 'stays silent, having won it from this one',
    printed: [expect.stringMatching(/POSSIBLE DUPLICATE.*Soup/s)],
  },
  { since: 'asks again', printed: [] },
  { since: 'claims it again', printed: [expect.stringMatching(/POSSIBLE DUPLICATE.*Soup/s)] },
])('an order whose tablet claimed it and then $since prints as $printed on another', async (row) => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  const orderId = await placeOrder(restaurant, { placed_at: new Date(Date.now() - 60_000) });
  const path = `/api/pos/receipts?restaurant=${till.id}&test=false&device=${crypto.randomUUID()}`;
  const feed = await till.app.listOnlineReceipts(till.id, false);
  await restaurant.api(path, { orderId });
  if (row.since.includes('won')) await till.app.printDocument(automaticOnlineDocument(feed.orders[0]!, feed));
  await restaurant.advanceClock(15_000);
  if (row.since.endsWith('again')) await restaurant.api(path);
  if (row.since === 'claims it again') await restaurant.api(path, { orderId });

  // The order's own row, as it is read just before the print.
  till.device.answersToLose.push('/rest/v1/orders?select=status');
  const { onlinePrintPass } = await import('./onlinePrintPass');
  const signal = new AbortController().signal;
  const listeners = { onClaimed: vi.fn(), onStatus: vi.fn() };
  for (const ms of [40_000, 25_000]) {
    expect(till.printed()).toEqual([]);
    await restaurant.advanceClock(ms);
    await onlinePrintPass({ restaurantId: till.id, isTest: false, signal, ...listeners });
  }
  expect(till.printed()).toEqual(row.printed);
});

test('a payment’s receipt prints its order as it is now, or as it was frozen when offline', async () => {
  const restaurant = await createRestaurant({ only: ['storefront'] });
  const till = await printingDevice({ counter: {} }, restaurant);
  const order = sampleOrder({ restaurantId: till.id });
  const print = (orderId: string, transactionId: string) => {
    const payment = { ...samplePayment, orderId, transactionId };
    return till.app.printDocument({ ...receiptDocument(order, payment), checkout: { order, payment } });
  };
  const orderId = await placeOrder(restaurant, { request_utensils: true, food_subtotal_amount: 111 });

  await print(orderId, 'online');
  expect((await print(samplePayment.orderId, 'gone')).error).toContain('Order print details unavailable: ');
  till.device.online.set(false);
  await print(orderId, 'offline');
  expect(till.printed()).toEqual([
    expect.stringMatching(/^The Copper Pot.*Utensils requested.*Subtotal {2}£1\.11/s),
    expect.stringContaining('Subtotal  £47.80'),
  ]);
});
