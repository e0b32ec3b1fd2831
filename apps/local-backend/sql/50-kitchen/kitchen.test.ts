import { expect, test } from 'vitest';
import { createRestaurant, type TestRestaurant } from '../../testing/createRestaurant';
import { fireTab } from '../../testing/fireTab';
import { openRegister } from '../../testing/openRegister';
import { placeOnlineOrder } from '../../testing/placeOnlineOrder';
import { openSampleTab } from '../../testing/sampleTab';
import { seatTable } from '../../testing/seatedTables';
import { watchTable } from '../../testing/watchTable';

interface Row {
  id: string;
  updated_at: string;
  kds_completed_at: string | null;
  order_items: { id: string }[];
}

interface Processed {
  next_delay_ms: number | null;
  failures: unknown[];
  prints: { order_id: string; print_snapshot: object; result: { completed_at: string } }[];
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

test('a ticket that came due while every tablet slept bears the time at which it was due, and a mark', async () => {
  const restaurant = await createRestaurant({ only: ['team'] });
  const register = await openRegister(restaurant);
  const { id: tabId } = await openSampleTab(restaurant, register);
  await fireTab(restaurant, register, tabId, { inMs: 60_000, deviceKey: 'till', snapshot: {} });
  const { now } = await restaurant.advanceClock(14 * 3_600_000);
  const params = { p_restaurant_id: restaurant.restaurantId, p_device_key: 'till' };
  const { prints } = await restaurant.rpc<Processed>('process_pos_ticket_fires', params);
  expect(Date.parse(now) - Date.parse(prints[0]!.result.completed_at)).toBeGreaterThan(13 * 3_600_000);
  expect(prints[0]!.print_snapshot).toEqual({ mayBeSecondTicket: true });
});

/** A device that has a printer for kitchen tickets. */
async function kitchenDevice({ restaurantId, anotherDevice }: TestRestaurant, settings = {}) {
  const device = anotherDevice();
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

test('a timed ticket that is paid first prints on one device, whichever till takes the money', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'floor'] });
  const register = await openRegister(restaurant);
  const cashDesk = restaurant.anotherDevice();
  async function printsAfter(tabId: string, pay: () => Promise<unknown>) {
    await fireTab(restaurant, register, tabId, { inMs: 60_000, rush: true, deviceKey: tabId, snapshot: {} });
    await pay();
    const rush = `select configuration_snapshot -> 'expedited' from order_items
      where order_id = (select id from orders where pos_tab_id = $1)`;
    expect(await restaurant.sql.value(rush, [tabId])).toBe(true);
    const timer = restaurant.anotherDevice();
    const params = { p_restaurant_id: restaurant.restaurantId, p_device_key: tabId };
    return (await timer.rpc<Processed>('process_pos_ticket_fires', params)).prints;
  }
  const payAlone = (till: typeof cashDesk, p_tab_id: string) =>
    till.rpc('complete_pos_external_card_payment', {
      p_tab_id,
      p_staff_id: register.staffId,
      p_is_test: false,
    });
  async function printsAfterPayingAt(till: typeof cashDesk) {
    const { id } = await openSampleTab(restaurant, register);
    return printsAfter(id, () => payAlone(till, id));
  }
  // The kitchen reads when it is wanted.
  expect(await printsAfterPayingAt(cashDesk)).toMatchObject([
    { result: { is_paid: true }, print_snapshot: { scheduledFor: expect.any(String) } },
  ]);
  const { id: linkedId } = await openSampleTab(restaurant, register);
  const payLink = async () => {
    await restaurant.api('/api/pos/paylink', { tabId: linkedId, isTest: false, delivery: 'qr' });
    await restaurant.control('pay-link', { tabId: linkedId });
  };
  expect(await printsAfter(linkedId, payLink)).toHaveLength(1);
  // Nor does another till that has sent the link.
  const link = { p_restaurant_id: restaurant.restaurantId, p_tab_id: linkedId };
  expect(await restaurant.rpc('claim_pos_link_ticket', link)).toBe(false);
  // Nor does the device itself once more, as an online order, while its printer is away.
  await restaurant.advanceClock(61_000);
  const path = `/api/pos/receipts?restaurant=${restaurant.restaurantId}&test=false&device=${crypto.randomUUID()}`;
  expect(await restaurant.api(path)).toMatchObject({ orders: [] });
  for (const settings of [{ autoPrint: false }, { excludedPrintTypes: ['to_go'] }])
    expect(await printsAfterPayingAt(await kitchenDevice(restaurant, settings))).toHaveLength(1);
  // This one prints the ticket itself, with its payment.
  expect(await printsAfterPayingAt(await kitchenDevice(restaurant))).toEqual([]);
  const newest = 'select id from orders where restaurant_id = $1 order by order_number desc limit 1';
  async function expectTicketAtTill() {
    const orderId = await restaurant.sql.value(newest, [restaurant.restaurantId]);
    expect(await readFeed(restaurant, `ids=${orderId}`)).toMatchObject([{ has_ticket: true }]);
  }
  await expectTicketAtTill();

  // Unlike one that is paid alone, the ticket of a whole table has no type that a printer could leave out.
  const table = await seatTable(restaurant, register, 'T4');
  const takeawaysOnly = await kitchenDevice(restaurant, { excludedPrintTypes: ['dine_in'] });
  const [alone, last] = [await table.addDraft(), await table.addDraft()];
  expect(await printsAfter(alone, () => payAlone(takeawaysOnly, alone))).toHaveLength(1);
  expect(await printsAfter(last, () => table.pay(takeawaysOnly))).toEqual([]);
  const next = await seatTable(restaurant, register, 'T4');
  await next.addDraft();
  await next.pay(await kitchenDevice(restaurant));
  await expectTicketAtTill();
});

test('a ticket whose device never comes for it, or is lost with it, prints on one other that can', async () => {
  const restaurant = await createRestaurant({ only: ['team'] });
  const { restaurantId, sql } = restaurant;
  const register = await openRegister(restaurant);
  const [floor, kitchen] = [restaurant.anotherDevice(), await kitchenDevice(restaurant)];
  const { id: tabId } = await openSampleTab(restaurant, register);
  await fireTab(restaurant, register, tabId, { inMs: 60_000, deviceKey: 'asleep', snapshot: {} });
  const printsFor = async (p_device_key: string, device = floor) => {
    const params = { p_restaurant_id: restaurantId, p_device_key };
    const { prints } = await device.rpc<Processed>('process_pos_ticket_fires', params);
    return prints.map(({ print_snapshot }) => print_snapshot);
  };
  const isFirstCopyMarked = () =>
    sql.value("select fulfillment_snapshot ? 'may_have_ticket' from orders where restaurant_id = $1", [
      restaurantId,
    ]);

  await restaurant.advanceClock(60_000);
  expect(await printsFor('kitchen', kitchen)).toEqual([]);
  await restaurant.advanceClock(61_000);
  expect([await printsFor('floor'), await printsFor('kitchen', kitchen), await printsFor('asleep')]).toEqual([
    [],
    [{}],
    [],
  ]);

  const spare = await kitchenDevice(restaurant);
  expect(await printsFor('spare', spare)).toEqual([]);
  expect(await isFirstCopyMarked()).toBe(false);
  await restaurant.advanceClock(61_000);
  const deliveriesOnly = await kitchenDevice(restaurant, { excludedPrintTypes: ['dine_in', 'to_go'] });
  expect(await printsFor('deliveries', deliveriesOnly)).toEqual([]);
  expect([await printsFor('spare', spare), await printsFor('kitchen', kitchen)]).toEqual([
    [{ mayBeSecondTicket: true }],
    [],
  ]);
  expect(await isFirstCopyMarked()).toBe(true);

  // Without a printer that works anywhere, it does not go round all night.
  await restaurant.advanceClock(58 * 60_000);
  expect(await printsFor('kitchen', kitchen)).toEqual([]);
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

test('the other devices hear at once of a ticket that its own gives back, but not of each that cannot print it either', async () => {
  const restaurant = await createRestaurant({ only: ['team'] });
  const { rpc, sql, api, restaurantId, client } = restaurant;
  const { id } = await openSampleTab(restaurant, await openRegister(restaurant));
  const [order] = await sql.insert('orders', [
    { restaurant_id: restaurantId, order_number: '7', pos_tab_id: id },
  ]);
  const heard = await watchTable(client, 'orders');
  const request = { p_order_id: order!.id, p_device_id: crypto.randomUUID() };
  const release = () => rpc('release_pos_online_receipt', request);
  await release();
  await expect.poll(() => heard).toHaveLength(1);

  const path = `/api/pos/receipts?restaurant=${restaurantId}&test=false&device=${request.p_device_id}`;
  expect(await api(path, { orderId: order!.id })).toEqual({ claimed: true });
  await release();
  await sql("update orders set note = 'Later' where id = $1", [order!.id]);
  await expect.poll(() => heard.at(-1)?.new.note).toBe('Later');
  expect(heard).toHaveLength(2);
});
