import { expect, test } from 'vitest';
import { createRestaurant, type TestRestaurant } from '../../testing/createRestaurant';
import { fireTab } from '../../testing/fireTab';
import { openRegister } from '../../testing/openRegister';
import { placeOnlineOrder } from '../../testing/placeOnlineOrder';
import { openSampleTab } from '../../testing/sampleTab';
import { seatTable } from '../../testing/seatedTables';

interface Row {
  id: string;
  updated_at: string;
  kds_completed_at: string | null;
  order_items: { id: string }[];
}

interface Processed {
  next_delay_ms: number | null;
  failures: unknown[];
  prints: { order_id: string }[];
}

async function readFeed({ api, restaurantId }: TestRestaurant, selection: string) {
  const path = `/api/pos/orders?restaurant=${restaurantId}&test=false&${selection}`;
  return (await api<{ orders: Row[] }>(path)).orders;
}

test('the index lists summaries of this mode’s kitchen orders, unpaid ones for a month; ids give complete rows', async () => {
  const restaurant = await createRestaurant({ only: ['menu'] });
  const paid = await placeOnlineOrder(restaurant, { type: 'delivery', tip: 100 });
  const unpaid = await placeOnlineOrder(restaurant, { paid: false });
  const declined = await placeOnlineOrder(restaurant);
  await placeOnlineOrder(restaurant, { isTest: true });
  await restaurant.sql("update orders set status = 'declined' where id = $1", [declined.orderId]);

  const index = await readFeed(restaurant, 'index=true');
  expect(index).toMatchObject([
    { id: paid.orderId, kds_summary: true, status: 'payment_confirmed' },
    { id: unpaid.orderId, payment_status: 'not_paid', fulfillment_snapshot: { pay_later: true } },
  ]);
  expect(index[0]).not.toHaveProperty('payment_transactions');

  await restaurant.sql('update payment_transactions set refunded_amount = 1 where id = $1', [
    paid.transactionId,
  ]);
  const [complete] = await readFeed(restaurant, `ids=${paid.orderId},${declined.orderId}`);
  expect(complete).toMatchObject({
    customer_total_amount: 2100 + 250 + 100,
    tax_amount: 350,
    payment_transactions: [{ status: 'succeeded', captured_amount: 2450 }],
  });
  expect(complete!.updated_at > index[0]!.updated_at).toBe(true);

  // A guest may pay at the end of the month.
  await restaurant.advanceClock(31 * 86_400_000);
  expect(await readFeed(restaurant, 'index=true')).toMatchObject([{ id: unpaid.orderId }]);
});

test('one of two actions on a revision wins, and completion lies five seconds ahead', async () => {
  const restaurant = await createRestaurant({ only: ['menu'] });
  const { orderId } = await placeOnlineOrder(restaurant);
  const act = async (p_expected_revision: number, p_action: string, item = {}) => {
    const scope = { p_restaurant_id: restaurant.restaurantId, p_is_test: false, p_order_id: orderId };
    const args = { ...scope, p_expected_revision, p_action, ...item };
    return (await restaurant.rpc<{ order: Row }>('pos_kds_action', args)).order;
  };

  await expect(act(0, 'complete')).rejects.toThrow('Accept this order first.');
  const race = await Promise.allSettled([act(0, 'accept'), act(0, 'accept')]);
  expect(race.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);

  const done = await act(1, 'complete');
  expect(Date.parse(done.kds_completed_at!) - Date.parse(done.updated_at)).toBeCloseTo(5000, -2);
  const undone = await act(2, 'item_status', {
    p_item_id: done.order_items[0]!.id,
    p_item_status: 'pending',
  });
  expect(undone).toMatchObject({
    kds_completed_at: null,
    order_items: [{ kds_status: 'pending' }, { kds_status: 'ready' }],
  });
});

test('due tickets fire once whoever asks, and print on the device that fired them until it acknowledges', async () => {
  const restaurant = await createRestaurant({ only: ['team'] });
  const { rpc, sql, restaurantId } = restaurant;
  const register = await openRegister(restaurant);
  const process = (p_device_key: string) =>
    rpc<Processed>('process_pos_ticket_fires', { p_restaurant_id: restaurantId, p_device_key });
  async function scheduledTab() {
    const { id: tabId } = await openSampleTab(restaurant, register);
    await fireTab(restaurant, register, tabId, { inMs: 60_000, deviceKey: 'till', snapshot: {} });
    return tabId;
  }
  const [broken, voided] = [await scheduledTab(), await scheduledTab(), await scheduledTab()];
  await sql('delete from tab_items where tab_id = $1', [broken]);
  await sql("update tabs set status = 'voided' where id = $1", [voided]);
  expect((await process('till')).next_delay_ms).toBeGreaterThan(30_000);

  await restaurant.advanceClock(60_000);
  const others = await Promise.all(['bar', 'pass', 'door'].map(process));
  expect(others.flatMap(({ prints }) => prints)).toEqual([]);
  const orders = await sql<{ id: string }>('select id from orders where restaurant_id = $1', [restaurantId]);
  expect(orders).toHaveLength(1);

  const acknowledge = (p_device_key: string) =>
    rpc('ack_pos_ticket_fire_order_print', { p_order_id: orders[0]!.id, p_device_key });
  await acknowledge('bar');
  expect(await process('till')).toMatchObject({
    next_delay_ms: null,
    failures: [{ tab_id: broken }],
    prints: [{ order_id: orders[0]!.id }],
  });
  await acknowledge('till');
  await acknowledge('till');
  expect((await process('till')).prints).toEqual([]);
});

/** A device that has a printer for kitchen tickets. */
async function kitchenDevice(
  { restaurantId, anotherDevice }: TestRestaurant,
  settings = {},
  device = anotherDevice(),
) {
  const profile = JSON.stringify({ enabled: true, autoPrint: true, ...settings });
  const profiles = [{ role: 'kitchen', printer_id: 'pass', profile }];
  await device.rpc('sync_pos_receipt_settings', {
    p_restaurant_id: restaurantId,
    p_entries: [
      {
        scope: `device:${device.deviceId}`,
        key: 'printers',
        value: { printers: [], profiles },
        stamp: `2026-01-01T00:00:00.000Z:${'0'.repeat(32)}`,
      },
    ],
  });
  return device;
}

test('a ticket goes to the next tablet that prints such, once its own has no printer or keeps silent for a minute', async () => {
  const restaurant = await createRestaurant({ only: ['team'] });
  const register = await openRegister(restaurant);
  const { deviceId } = restaurant;
  const waiter = restaurant.anotherDevice(deviceId);
  async function fire() {
    const { id: tabId } = await openSampleTab(restaurant, register);
    await fireTab(restaurant, register, tabId, { deviceKey: 'waiter', snapshot: {} });
  }
  const printsFor = async (p_device_key: string, device: typeof waiter) => {
    const params = { p_restaurant_id: restaurant.restaurantId, p_device_key };
    return (await device.rpc<Processed>('process_pos_ticket_fires', params)).prints.length;
  };
  await fire();
  expect(await printsFor('waiter', waiter), 'where no tablet has a printer').toBe(1);

  const bar = await kitchenDevice(restaurant, { excludedPrintTypes: ['dine_in', 'to_go'] });
  const kitchen = await kitchenDevice(restaurant);
  const spare = await kitchenDevice(restaurant);
  const inTurn = async () => [
    await printsFor('waiter', waiter),
    await printsFor('bar', bar),
    await printsFor('kitchen', kitchen),
    await printsFor('spare', spare),
  ];
  expect(await inTurn()).toEqual([0, 0, 1, 0]);
  await restaurant.advanceClock(61_000);
  expect([await printsFor('spare', spare), await printsFor('kitchen', kitchen)]).toEqual([1, 0]);
  // A kitchen that has cooked without must not get it hours later.
  await restaurant.advanceClock(3_600_000);
  expect(await printsFor('kitchen', kitchen)).toBe(0);
  await fire();
  await restaurant.advanceClock(61_000);
  expect(await printsFor('waiter', waiter), 'to tell its staff that the kitchen is silent').toBe(1);
  await restaurant.advanceClock(3 * 86_400_000);
  await fire();
  expect(await printsFor('waiter', waiter), 'once the others are gone for good').toBe(1);

  await restaurant.sql('delete from pos_receipt_settings where restaurant_id = $1', [
    restaurant.restaurantId,
  ]);
  await fire();
  await restaurant.advanceClock(3_600_000);
  await fire();
  await restaurant.sql('update orders set kds_completed_at = placed_at where restaurant_id = $1', [
    restaurant.restaurantId,
  ]);
  await fire();
  await kitchenDevice(restaurant, {}, waiter);
  expect(await printsFor('waiter', waiter), 'with its first printer').toBe(1);
});

test('what no till prints by itself is offered to the tablets that would print its ticket, while there are any', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'menu'] });
  const register = await openRegister(restaurant);
  const waiter = restaurant.anotherDevice();
  async function pay(device: typeof waiter) {
    const { id: p_tab_id, staffId: p_staff_id } = await openSampleTab(device, register);
    await device.rpc('complete_pos_external_card_payment', { p_tab_id, p_staff_id, p_is_test: false });
  }
  const offeredTo = async ({ api }: typeof waiter) => {
    const path = `/api/pos/receipts?restaurant=${restaurant.restaurantId}&test=false&device=${crypto.randomUUID()}`;
    return (await api<{ orders: { order_source: string }[] }>(path)).orders.map(
      (order) => order.order_source,
    );
  };
  await placeOnlineOrder(restaurant);
  await pay(waiter);
  expect(await offeredTo(waiter), 'where no tablet has a printer').toEqual(['storefront']);

  const kitchen = await kitchenDevice(restaurant);
  const bar = await kitchenDevice(restaurant, { autoPrintOnline: false });
  for (const device of [kitchen, bar]) await pay(device);
  await openSampleTab(waiter, register).then(({ id }) => fireTab(restaurant, register, id));
  const offers = async () => [await offeredTo(waiter), await offeredTo(bar), await offeredTo(kitchen)];
  expect(await offers()).toEqual([[], [], ['storefront', 'pos']]);
  await restaurant.advanceClock(3_600_000);
  expect(await offers()).toEqual([[], [], ['storefront']]);
  await restaurant.advanceClock(2 * 86_400_000);
  await placeOnlineOrder(restaurant);
  expect(await offers(), 'after a day off, when the kitchen wakes last').toEqual([[], [], ['storefront']]);
});

test('a till that had a printer at the sale keeps its tickets, and one that had none leaves them to others', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'floor'] });
  const { restaurantId, anotherDevice, control, sql } = restaurant;
  const till = anotherDevice();
  const [bar, kitchen] = [await kitchenDevice(restaurant), await kitchenDevice(restaurant)];

  /** Closes tabs in every way that there is, and answers those that were not fired. */
  async function sellAt(device: typeof till, table: string) {
    const register = await openRegister(restaurant, { deviceId: device.deviceId, name: table });
    const open = () => openSampleTab(device, register);
    const sale = { p_staff_id: register.staffId, p_is_test: false };
    const [paid, putOff, linked, timed, fired] = [
      await open(),
      await open(),
      await open(),
      await open(),
      await open(),
    ];
    await device.rpc('complete_pos_external_card_payment', { ...sale, p_tab_id: paid.id });
    await device.rpc('submit_pos_pay_later', { ...sale, p_tab_id: putOff.id });
    await device.api('/api/pos/paylink', { tabId: linked.id, isTest: false, delivery: 'qr' });
    await control('pay-link', { tabId: linked.id });
    await fireTab({ ...restaurant, ...device }, register, timed.id, { inMs: 60_000 });
    await device.rpc('complete_pos_external_card_payment', { ...sale, p_tab_id: timed.id });
    await fireTab({ ...restaurant, ...device }, register, fired.id);
    await device.rpc('complete_pos_external_card_payment', { ...sale, p_tab_id: fired.id });
    const guests = await seatTable({ ...restaurant, ...device }, register, table);
    const ticket = await guests.addDraft();
    await guests.addFired();
    await guests.pay();
    return [paid.id, putOff.id, linked.id, timed.id, ticket];
  }
  const offeredTo = async ({ api }: typeof till) => {
    const path = `/api/pos/receipts?restaurant=${restaurantId}&test=false&device=${crypto.randomUUID()}`;
    return (await api<{ orders: { pos_tab_id: string }[] }>(path)).orders.map((order) => order.pos_tab_id);
  };

  await sellAt(bar, 'T4');
  await sql('delete from pos_receipt_settings where scope = $1', [`device:${bar.deviceId}`]);
  expect(await offeredTo(kitchen)).toEqual([]);
  const sold = await sellAt(till, 'T5');
  expect(await offeredTo(kitchen)).toEqual(sold);
  // It may have had one at the sale already, of which the backend only hears now.
  await kitchenDevice(restaurant, {}, till);
  expect([await offeredTo(till), await offeredTo(kitchen)], 'once it has a printer').toEqual([sold, []]);
});

test('orders that come at once from the website and from a table are all placed', async () => {
  const restaurant = await createRestaurant({ only: ['menu', 'floor'] });
  const orders = Array.from({ length: 8 }, () => [
    placeOnlineOrder(restaurant),
    restaurant.control('order-by-qr'),
  ]);
  await Promise.all(orders.flat());
  expect(await readFeed(restaurant, '')).toHaveLength(16);
});
