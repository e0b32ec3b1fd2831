import { createRestaurant, type TestRestaurant } from '@local-backend/testing/createRestaurant';
import { openRegister } from '@local-backend/testing/openRegister';
import { openSampleTab, sampleLine } from '@local-backend/testing/sampleTab';
import { expect, onTestFinished, test, vi } from 'vitest';
import { datedAnswers } from '@/platform/testing/datedAnswers';
import { automaticOnlineDocument } from '../../model/documents/onlineOrderDocument';
import { kitchenDedupKey, receiptDocument } from '../../model/documents/orderDocuments';
import { printingDevice } from '../../testing/printingDevice';
import { sampleOrder, samplePayment, ticket } from '../../testing/sampleOrder';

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
    "update private.online_receipt_claims set claimed_at = claimed_at - interval '1 minute' where order_id = $1",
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
  onTestFinished(till.app.watchOnlineOrders(till.id, { onClaimed: vi.fn(), onProblem: vi.fn() }));
  await expect.poll(till.printed, { timeout: 10_000 }).toEqual([expect.stringMatching(/T4 #1.*Calamari/s)]);
});

test('one device prints an online order and announces it once, also when its claim’s answer is lost', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const setUps = {
    mobile: { roles: ['kitchen' as const] },
    counter: { roles: ['receipt' as const], automaticReceipts: true },
  };
  const first = await printingDevice(setUps, restaurant);
  const second = await printingDevice(setUps, restaurant);
  await placeOrder(restaurant);
  const feed = await first.app.listOnlineReceipts(first.id, false);
  const [kitchen, receipt] = (['kitchen', 'receipt'] as const).map((kind) =>
    automaticOnlineDocument(feed.orders[0]!, feed, kind),
  );
  const announce = vi.fn();

  for (const _ of [kitchen, receipt]) first.device.loseNextAnswer('/receipts');
  await first.app.printDocument(kitchen!, announce, [receipt!], false);
  await second.app.printDocument(kitchen!, announce, [receipt!], false);
  expect([await first.states(), await second.states()]).toEqual([
    ['blocked', 'blocked'],
    ['cancelled', 'cancelled'],
  ]);

  await first.restart();
  await first.rest();
  onTestFinished(first.app.watchOnlineOrders(first.id, { onClaimed: announce, onProblem: vi.fn() }));
  await expect.poll(first.states, { timeout: 10_000 }).toEqual(['sent', 'sent']);
  expect([first.printed().length, second.printed().length, announce.mock.calls.length]).toEqual([2, 0, 1]);
});

test('the watch prints the orders of the device’s mode, past one that it cannot print, and follows a change of mode', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice({ counter: {} }, restaurant);
  await placeOrder(restaurant, {
    payment_status: 'payment_confirmed',
    placed_at: new Date(Date.now() - 60_000),
  });
  await placeOrder(restaurant, {}, { note: 'Live' });
  await placeOrder(restaurant, { is_test: true }, { note: 'Practice' });
  const onProblem = vi.fn();
  onTestFinished(till.app.watchOnlineOrders(till.id, { onClaimed: vi.fn(), onProblem }));
  await expect.poll(till.printed, { timeout: 10_000 }).toEqual([expect.stringContaining('NOTE Live')]);
  expect(onProblem).toHaveBeenCalledWith(expect.stringContaining('Payment details are missing.'));

  await till.app.saveTestMode(till.id, true);
  await expect
    .poll(() => till.printed().slice(1), { timeout: 10_000 })
    .toEqual([expect.stringContaining('NOTE Practice')]);
  // Or the same problem would be no news the next time.
  expect(onProblem).toHaveBeenLastCalledWith('');
});

test('a Bluetooth printer that does not answer holds up no online order on USB', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice({ mobile: {}, counter: {} }, restaurant);
  till.printers.set('mobile', { fault: 'stall' });
  onTestFinished(till.app.watchOnlineOrders(till.id, { onClaimed: vi.fn(), onProblem: vi.fn() }));
  for (const count of [1, 2]) {
    await placeOrder(restaurant);
    await expect.poll(() => till.printed('counter'), { timeout: 20_000 }).toHaveLength(count);
  }
});

test('an order that staff are to accept first prints once they have', async () => {
  const restaurant = await createRestaurant({ only: ['menu'] });
  const till = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  const path = `/api/pos/delivery-settings?restaurant=${till.id}`;
  const { settings } = await restaurant.api<{ settings: object }>(path);
  await restaurant.api(path, { ...settings, auto_accept_pickup_orders: false });
  const orderId = await placeOrder(restaurant, { status: 'payment_confirmed' });
  expect(await till.app.listOnlineReceipts(till.id, false)).toMatchObject({ orders: [] });
  expect(await till.app.claimOnlineReceipt(till.id, false, orderId)).toBe(false);
  const accept = { p_is_test: false, p_order_id: orderId, p_expected_revision: 0, p_action: 'accept' };
  await restaurant.rpc('pos_kds_action', { p_restaurant_id: till.id, ...accept });
  expect(await till.app.claimOnlineReceipt(till.id, false, orderId)).toBe(true);
});

test.each([{ trouble: 'unplugged' }, { trouble: 'without paper' }])(
  'of two tablets the one whose printer works prints an order, once, while the other’s is $trouble',
  async ({ trouble }) => {
    const restaurant = await createRestaurant({ only: [] });
    const setUp = { kitchen: { roles: ['kitchen' as const] } };
    const [bar, pass] = [await printingDevice(setUp, restaurant), await printingDevice(setUp, restaurant)];
    if (trouble === 'unplugged') bar.printers.unplug('kitchen');
    else bar.printers.set('kitchen', { paperOut: true });
    // Staff at the bar have been told by a ticket of their own.
    await bar.app.preparePaymentPrint(ticket('Soup', { restaurantId: bar.id }));
    await expect.poll(bar.states).toEqual(['blocked']);

    const claims = { bar: vi.fn(), pass: vi.fn() };
    onTestFinished(bar.app.watchOnlineOrders(bar.id, { onClaimed: claims.bar, onProblem: vi.fn() }));
    await placeOrder(restaurant);
    await new Promise((resolve) => setTimeout(resolve, 1_000));
    onTestFinished(pass.app.watchOnlineOrders(pass.id, { onClaimed: claims.pass, onProblem: vi.fn() }));
    await expect.poll(() => pass.printed().length, { timeout: 10_000 }).toBe(1);

    bar.printers.set('kitchen', { paperOut: false });
    bar.printers.plugIn('kitchen', { permitted: true });
    await bar.rest();
    await bar.resume();
    expect(bar.printed()).toEqual([expect.stringContaining('Soup')]);
    expect([claims.bar.mock.calls.length, claims.pass.mock.calls.length]).toEqual([0, 1]);
  },
);

test('a tablet that prints only customer copies leaves an order to the one that prints its kitchen ticket', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const copies = { counter: { roles: ['receipt' as const], automaticReceipts: true } };
  const counter = await printingDevice(copies, restaurant);
  const kitchen = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  const watch = ({ app, id }: typeof counter) =>
    onTestFinished(app.watchOnlineOrders(id, { onClaimed: vi.fn(), onProblem: vi.fn() }));
  watch(counter);
  await placeOrder(restaurant);
  await new Promise((resolve) => setTimeout(resolve, 1_000));
  watch(kitchen);
  await expect.poll(() => kitchen.printed(), { timeout: 10_000 }).toHaveLength(1);

  kitchen.device.kill();
  await placeOrder(restaurant);
  await new Promise((resolve) => setTimeout(resolve, 1_000));
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 40_000 });
  onTestFinished(() => void vi.useRealTimers());
  await placeOrder(restaurant);
  await expect.poll(() => counter.printed(), { timeout: 10_000 }).toHaveLength(1);
});

test('what a till sold without a printer prints there once it has one, unless another tablet has printed it', async () => {
  const restaurant = await createRestaurant({ only: ['team'] });
  const till = await printingDevice({}, restaurant);
  const kitchen = await printingDevice({ kitchen: { roles: ['kitchen'] } }, restaurant);
  await kitchen.app.syncReceiptSettings(kitchen.id);
  const seller = restaurant.anotherDevice(await till.app.getPosDeviceId());
  const register = await openRegister(restaurant, seller);
  async function sell(dish: string) {
    const { id, staffId } = await openSampleTab(seller, register, [sampleLine(dish, 650)]);
    const sale = { p_tab_id: id, p_staff_id: staffId, p_is_test: false };
    const [paid] = await seller.rpc<[{ order_id: string }]>('complete_pos_external_card_payment', sale);
    const dedupKey = kitchenDedupKey(paid.order_id);
    await till.app.preparePaymentPrint(ticket(dish, { restaurantId: till.id, dedupKey }));
  }
  const watch = ({ app, id }: typeof till) =>
    onTestFinished(app.watchOnlineOrders(id, { onClaimed: vi.fn(), onProblem: vi.fn() }));

  watch(kitchen);
  await sell('Soup');
  await expect.poll(() => kitchen.printed(), { timeout: 20_000 }).toHaveLength(1);
  kitchen.device.kill();
  await sell('Pie');
  await till.app.setUpPrinter(till.printers, till.id, 'bar');
  await till.app.syncReceiptSettings(till.id);
  till.printers.unplug('bar');
  watch(till);
  await expect.poll(till.states, { timeout: 10_000 }).toEqual(['queued', 'blocked']);

  await till.restart();
  await till.rest();
  await restaurant.advanceClock(60_000);
  till.printers.plugIn('bar', { permitted: true });
  watch(till);
  await expect.poll(till.printed, { timeout: 10_000 }).toEqual([expect.stringContaining('Pie')]);
});

test('a ticket that has waited for its printer prints on a tablet whose date is a day behind', async () => {
  const till = await printingDevice({ counter: {} }, await createRestaurant({ only: [] }));
  till.device.fetch = datedAnswers(till.device.fetch, () => 86_400_000);
  till.printers.unplug('counter');
  await till.app.enqueueDocuments(ticket('Soup', { restaurantId: till.id }));
  await till.app.syncReceiptSettings(till.id);
  await till.resume();
  await till.rest();
  till.printers.plugIn('counter', { permitted: true });
  await till.resume();
  expect(await till.states()).toEqual(['sent']);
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
