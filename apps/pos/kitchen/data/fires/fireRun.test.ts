import { createRestaurant } from '@backend/testing/createRestaurant';
import { fireTab } from '@backend/testing/fireTab';
import { openRegister } from '@backend/testing/openRegister';
import { openSampleTab } from '@backend/testing/sampleTab';
import { expect, onTestFinished, test, vi } from 'vitest';
import { kitchenDocument } from '@/printing/model/documents/orderDocuments';
import { printingDevice } from '@/printing/testing/printingDevice';
import { sampleOrder, samplePayment, ticket } from '@/printing/testing/sampleOrder';
import type { KitchenOrder } from '../../model/kitchenOrders';

const DEVICE_KEY = 'this-till';
const MARKED = expect.stringContaining('POSSIBLE DUPLICATE');
const UNMARKED = expect.not.stringContaining('POSSIBLE DUPLICATE');

async function firingTill(printers: Parameters<typeof printingDevice>[0]) {
  const restaurant = await createRestaurant({ only: ['team'] });
  const { restaurantId } = restaurant;
  const register = await openRegister(restaurant);
  const till = await printingDevice(printers, restaurant);
  till.device.keyValue.set('korvel.ticket-fire-device.v1', DEVICE_KEY);

  return Object.assign(till, {
    restaurant,
    async fire({ rush = false, snapshot = sampleOrder({ restaurantId }), deviceKey = DEVICE_KEY } = {}) {
      const tab = await openSampleTab(restaurant, register);
      await fireTab(restaurant, register, tab.id, { rush, snapshot, deviceKey });
    },
    // Imported at each call, to get the modules of the app as it was last started.
    async run() {
      const titled = () => ({ notify: till.notify, forget() {} });
      const run = { restaurantId, life: new AbortController().signal, titled, printStored() {} };
      await (await import('./fireRun')).runTicketFires(run);
    },
    async deliver() {
      const { deliverSavedTicketPrints } = await import('@/printing/data/ticketPrintOutbox');
      await deliverSavedTicketPrints(restaurantId, 'wired', () => false, till.notify);
    },
    owed: () => till.query('SELECT order_id FROM ticket_print_acknowledgements'),
    unacknowledged: () =>
      restaurant.sql("select from private.ticket_claims where restaurant_id = $1 and state <> 'kept'", [
        restaurantId,
      ]),
  });
}

test('a ticket that cannot be stored is reported, and holds up no other', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
  await till.fire({ snapshot: sampleOrder({ restaurantId: 'elsewhere' }) });
  await till.fire({ rush: true });
  await till.run();
  await till.deliver();

  expect(till.notices).toEqual([expect.stringMatching(/\d.* could not be saved for printing/)]);
  expect(till.printed()).toEqual([expect.stringMatching(/NOT PAID.*PRIORITY.*PRIORITY/s)]);
  expect(await till.unacknowledged()).toHaveLength(1);
});

test('a tablet that is put away before it can print a ticket leaves it to the others until it is back', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
  await till.fire();
  till.device.setAppState('background');
  await till.run();
  expect([await till.states(), await till.unacknowledged()]).toEqual([['queued'], [{}]]);
  till.device.setAppState('active');
  await till.run();
  expect([await till.states(), await till.unacknowledged()]).toEqual([['queued'], []]);
});

test.each([
  ['fired here', 'without paper'],
  ['taken over', 'unplugged'],
  ['paid for here', 'without paper'],
])(
  'a ticket that was %s prints once, on another tablet, while the printer here is %s',
  async (how, trouble) => {
    const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
    const { restaurant, id } = till;
    await till.app.setRoleAutomatic(id, 'kitchen', true);
    await till.app.syncReceiptSettings(id);
    if (trouble === 'unplugged') till.printers.unplug('kitchen');
    else till.printers.set('kitchen', { paperOut: true });
    await till.fire({ deviceKey: how === 'fired here' ? DEVICE_KEY : 'a-dead-till' });
    if (how === 'taken over') await restaurant.advanceClock(61_000);
    if (how === 'paid for here')
      await restaurant.sql('delete from private.ticket_claims where restaurant_id = $1', [id]);
    await till.run();

    const { printKitchenTicket } = await import('../printKitchenTicket');
    const ofOnlineOrders = { roles: ['receipt' as const], automaticReceipts: true };
    const pass = await printingDevice(
      { kitchen: { roles: ['kitchen'] }, counter: ofOnlineOrders },
      restaurant,
    );
    await pass.app.syncReceiptSettings(id);
    const { onlinePrintPass } = await import('@/printing/data/orders/onlinePrintPass');
    const [order] = await restaurant.sql<{ id: string }>('select id from orders where restaurant_id = $1', [
      id,
    ]);
    const checkout = {
      order: sampleOrder({ restaurantId: id }),
      payment: { ...samplePayment, orderId: order!.id, completedAt: new Date().toISOString() },
    };
    const paid = { ...kitchenDocument(checkout.order, checkout.payment), checkout };
    if (how === 'paid for here') await till.app.preparePaymentPrint(paid);
    else await till.app.deliverSavedTicketPrints(id, 'wired', () => false, till.notify);
    const claim = 'select state from private.ticket_claims where order_id = $1';
    await expect.poll(() => restaurant.sql.value(claim, [order!.id])).toBe('returned');
    const signal = new AbortController().signal;
    const listeners = { onClaimed: vi.fn(), onStatus: vi.fn() };
    await onlinePrintPass({ restaurantId: id, isTest: false, signal, ...listeners });
    expect(listeners.onClaimed, 'the sound of a new online order').not.toHaveBeenCalled();

    if (how !== 'paid for here') {
      await printKitchenTicket(id, { id: order!.id, number: '1', raw: {} } as KitchenOrder, '');
      expect(await till.states()).toEqual(['blocked', 'blocked']);
      await till.rest();
      await till.app.deliverSavedTicketPrints(id, 'wired', () => false, till.notify);
      expect(await till.states(), 'so that their notices go').toEqual(['cancelled', 'cancelled']);
    }
    till.printers.set('kitchen', { paperOut: false });
    till.printers.plugIn('kitchen', { permitted: true });
    expect([pass.printed(), till.printed()]).toEqual([[UNMARKED], []]);
    await till.app.printReceiptCopy(paid);
    expect(till.printed(), 'for staff who press "Kitchen ticket" all the same').toEqual([MARKED]);
  },
);

test.each([
  { pass: 'works', states: ['cancelled'], notices: [] },
  {
    pass: 'is out of paper',
    states: ['blocked'],
    notices: [expect.stringMatching(/^Print job 1: Assign a kitchen printer/)],
  },
])(
  'a ticket fired on a tablet without a printer prints on one that $pass, and staff hear: $notices',
  async (row) => {
    const till = await firingTill({});
    await till.fire();
    await till.run();
    const pass = await printingDevice({ kitchen: { roles: ['kitchen'] } }, till.restaurant);
    await pass.app.syncReceiptSettings(till.id);
    pass.printers.set('kitchen', { paperOut: row.pass !== 'works' });
    const { onlinePrintPass } = await import('@/printing/data/orders/onlinePrintPass');
    const deliver = () => till.app.deliverSavedTicketPrints(till.id, 'wired', () => false, till.notify);
    await deliver();
    const claims = () =>
      till.restaurant.sql('select state from private.ticket_claims where restaurant_id = $1', [till.id]);
    await expect.poll(claims).toEqual([{ state: 'returned' }]);
    expect(till.notices).toEqual([]);
    const signal = new AbortController().signal;
    const listeners = { onClaimed: vi.fn(), onStatus: vi.fn() };
    await onlinePrintPass({ restaurantId: till.id, isTest: false, signal, ...listeners });
    if (row.pass !== 'works') await expect.poll(claims).toEqual([{ state: 'returned' }]);
    await till.rest();
    const ofOnlineOrders = (news: string) => till.notify(`Online printing: ${news}`);
    await till.app.resumeQueuedOnlinePrints(till.id, false, vi.fn(), undefined, ofOnlineOrders);
    await deliver();
    expect([await till.states(), till.notices]).toEqual([row.states, row.notices]);
    if (row.pass !== 'works') await expect.poll(claims).toEqual([{ state: 'returned' }]);
  },
);

test('a ticket whose order has been paid before it prints does not ask for the money', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
  await till.fire();
  const paid = "update orders set payment_status = 'payment_confirmed' where restaurant_id = $1";
  await till.restaurant.sql(paid, [till.id]);
  await till.run();
  await till.deliver();
  expect(till.printed()).toEqual([expect.not.stringContaining('NOT PAID')]);
});

test('a ticket handed over again after a restart is stored once, and cancelled when it is declined', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] }, spare: { roles: ['kitchen'] } });
  const realFetch = till.device.fetch;
  till.device.fetch = (url, init) =>
    String(url).includes('/ack_') ? Promise.reject(new Error('Failed to fetch')) : realFetch(url, init);
  await till.fire();
  await till.run();
  await till.restart();
  await till.run();
  expect([await till.states(), (await till.owed()).length]).toEqual([['queued', 'queued'], 1]);

  till.device.fetch = realFetch;
  await till.restaurant.sql("update orders set status = 'declined' where restaurant_id = $1", [till.id]);
  await till.run();
  await till.deliver();
  expect([await till.states(), await till.owed(), till.notices]).toEqual([
    ['cancelled', 'cancelled'],
    [],
    [],
  ]);
});

test.each([
  { change: "status = 'declined'", states: ['cancelled', 'sent'], printed: [UNMARKED] },
  { change: "status = 'voided'", states: ['cancelled', 'sent'], printed: [UNMARKED] },
  { change: "status = 'voided'", clock: 'set back', states: ['cancelled', 'sent'], printed: [UNMARKED] },
  { change: 'kds_completed_at = placed_at', states: ['sent', 'sent'], printed: [MARKED, UNMARKED] },
  {
    change: "placed_at = placed_at - interval '2 hours'",
    states: ['sent', 'sent'],
    printed: [MARKED, UNMARKED],
  },
  {
    change: "placed_at = placed_at - interval '2 hours', scheduled_for = placed_at",
    states: ['sent', 'sent'],
    printed: [UNMARKED, UNMARKED],
  },
])(
  'a ticket that waits for its printer is not printed once called off, and marked once it may have been cooked ($change, $clock)',
  async ({ change, clock, states, printed }) => {
    const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
    till.printers.unplug('kitchen');
    await till.fire();
    await till.fire();
    await till.run();
    await till.deliver();
    const sql = `update orders set ${change} where id = (select order_id from private.ticket_fires
    where restaurant_id = $1 order by fire_at limit 1)`;
    await till.restaurant.sql(sql, [till.id]);
    till.printers.plugIn('kitchen', { permitted: true });
    await till.rest(clock === 'set back' ? '+3 hours' : undefined);
    await till.deliver();
    expect([await till.states(), till.printed()]).toEqual([states, printed]);
  },
);

test('tickets that waited for paper print in the order in which they were fired, once one has', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
  till.printers.set('kitchen', { paperOut: true });
  for (const _ of Array(3)) await till.fire();
  await till.run();
  await till.deliver();
  await (await till.app.printDatabase()).run("UPDATE print_jobs SET updated_at = '2026' WHERE id = 3");
  till.printers.set('kitchen', { paperOut: false });
  await till.deliver();
  expect(till.printed().map((text) => /Print job: (\d)/.exec(text)?.[1])).toEqual(['3', '1', '2']);
});

test('a ticket that waits for paper is drawn anew only when it reads differently', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
  const draw = vi.spyOn(till.printers.module, 'renderReceiptHtml');
  till.printers.set('kitchen', { paperOut: true });
  await till.fire();
  await till.run();
  const drawings = [];
  for (const change of ['', '', '', 'kds_completed_at = placed_at']) {
    if (change) await till.restaurant.sql(`update orders set ${change} where restaurant_id = $1`, [till.id]);
    await till.deliver();
    await till.rest();
    drawings.push(draw.mock.calls.length);
  }
  // The second has the time at which the backend placed the order.
  expect(drawings).toEqual([1, 2, 2, 3]);
});

test.each(['pos-fire', 'cash-kitchen', 'online', 'kds'])(
  'a waiting ticket (%s) that staff print from the display is not printed again by itself',
  async (family) => {
    const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
    till.printers.unplug('kitchen');
    await till.fire();
    await till.run();
    await till.deliver();
    const database = await till.app.printDatabase();
    await database.run("UPDATE print_jobs SET dedup_key = replace(dedup_key, 'pos-fire', ?)", [family]);
    const id = await till.restaurant.sql.value<string>('select id from orders where restaurant_id = $1', [
      till.id,
    ]);

    till.printers.plugIn('kitchen', { permitted: true });
    const { printKitchenTicket } = await import('../printKitchenTicket');
    await printKitchenTicket(till.id, { id, number: '1', raw: {} } as KitchenOrder, '');
    await till.rest();
    await till.deliver();
    await till.resume();
    expect([till.printed().length, await till.states()]).toEqual([1, ['cancelled', 'sent']]);
  },
);

test.each([
  { first: 'waits', printed: [[UNMARKED], [MARKED]] },
  { first: 'has come out', printed: [[MARKED], [UNMARKED]] },
])(
  'of a ticket that $first, and another that staff print on another tablet, the second is marked',
  async (row) => {
    const setUp = { roles: ['kitchen' as const] };
    const till = await firingTill({ kitchen: setUp });
    const deliver = () => till.app.deliverSavedTicketPrints(till.id, 'wired', () => false, till.notify);
    if (row.first === 'waits') till.printers.unplug('kitchen');
    await till.fire();
    await till.run();
    const id = await till.restaurant.sql.value<string>('select id from orders where restaurant_id = $1', [
      till.id,
    ]);

    const pass = await printingDevice({ kitchen: setUp, spare: setUp }, till.restaurant);
    await pass.app.syncReceiptSettings(till.id);
    await deliver();
    const claim = 'select state from private.ticket_claims where order_id = $1';
    const state = row.first === 'waits' ? 'returned' : 'kept';
    await expect.poll(() => till.restaurant.sql.value(claim, [id])).toBe(state);
    pass.printers.unplug('spare');
    const passOn = pass.device.fetch;
    let isLost = false;
    pass.device.fetch = async (url, init) => {
      if (isLost || !String(url).includes('mark_pos_ticket_printed')) return passOn(url, init);
      isLost = true;
      throw new TypeError('Network request failed');
    };
    const { printKitchenTicket } = await import('../printKitchenTicket');
    await printKitchenTicket(till.id, { id, number: '1', raw: {} } as KitchenOrder, '');
    const isMarked = "select fulfillment_snapshot ? 'may_have_ticket' from orders where id = $1";
    await expect.poll(() => till.restaurant.sql.value(isMarked, [id]), { timeout: 10_000 }).toBe(true);
    till.printers.plugIn('kitchen', { permitted: true });
    await till.rest();
    await deliver();
    expect([pass.printed(), till.printed()]).toEqual(row.printed);
  },
);

test('a ticket that staff cancel while its printer is away is marked where another tablet prints it', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
  till.printers.unplug('kitchen');
  await till.fire();
  await till.run();
  const pass = await printingDevice({ kitchen: { roles: ['kitchen'] } }, till.restaurant);
  await pass.app.syncReceiptSettings(till.id);
  await till.app.deliverSavedTicketPrints(till.id, 'wired', () => false, till.notify);
  const order = (column: string) =>
    till.restaurant.sql.value(
      `select ${column} from orders left join private.ticket_claims on order_id = id where orders.restaurant_id = $1`,
      [till.id],
    );
  await expect.poll(() => order('state')).toBe('returned');
  await till.app.cancelFailedPrints(till.id);
  await expect.poll(() => order("fulfillment_snapshot ? 'may_have_ticket'")).toBe(true);

  const { onlinePrintPass } = await import('@/printing/data/orders/onlinePrintPass');
  const listeners = { onClaimed: vi.fn(), onStatus: vi.fn() };
  await onlinePrintPass({
    restaurantId: till.id,
    isTest: false,
    signal: new AbortController().signal,
    ...listeners,
  });
  expect(pass.printed()).toEqual([MARKED]);
});

test.each(['1 second', '1 minute'])(
  'a ticket that staff have printed before its copy reached this tablet, after %s, is marked',
  async (delay) => {
    const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
    await till.fire();
    const [order] = await till.restaurant.sql<{ id: string }>(
      'update orders set placed_at = placed_at - $2::interval where restaurant_id = $1 returning id',
      [till.id, delay],
    );
    const { printKitchenTicket } = await import('../printKitchenTicket');
    await printKitchenTicket(till.id, { id: order!.id, number: '1', raw: {} } as KitchenOrder, '');
    await till.run();
    await till.deliver();
    expect(till.printed()).toEqual([UNMARKED, MARKED]);
  },
);

test.each(['by itself', 'with its table', 'by hand', 'in part', 'once the printer was free'])(
  'a ticket that has come out %s is marked when staff print it',
  async (how) => {
    const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
    const { restaurant, id } = till;
    await till.fire();
    const orderId = await restaurant.sql.value<string>('select id from orders where restaurant_id = $1', [
      id,
    ]);
    const { printKitchenTicket } = await import('../printKitchenTicket');
    const print = () => printKitchenTicket(id, { id: orderId, number: '1', raw: {} } as KitchenOrder, '');
    if (how === 'by itself') await till.run().then(till.deliver);
    else if (how === 'with its table') {
      const ofTable = { restaurantId: id, dedupKey: 'table-payment:1:kitchen', orderIds: [orderId] };
      await till.app.printDocument(ticket('T4', ofTable));
    } else if (how === 'in part') {
      till.printers.set('kitchen', { fault: 'stall' });
      void till.run().then(till.deliver);
      await expect.poll(till.states).toEqual(['sending']);
      setTimeout(() => till.printers.set('kitchen', { fault: 'none' }), 500);
    } else if (how === 'once the printer was free') {
      till.printers.set('kitchen', { fault: 'stall' });
      void till.app.printDocument(ticket('Soup', { restaurantId: id }));
      await till.run();
      void till.deliver();
      setTimeout(() => till.printers.set('kitchen', { fault: 'none' }), 1_000);
    } else {
      await print();
      const isKnown = "select fulfillment_snapshot ? 'may_have_ticket' from orders where id = $1";
      await expect.poll(() => restaurant.sql.value(isKnown, [orderId])).toBe(true);
    }
    await print();
    expect(till.printed().filter((text) => !text.startsWith('Soup'))).toEqual([UNMARKED, MARKED]);
  },
);

test.each(['printed by hand', 'printed by itself', 'printed with its table', 'been voided'] as const)(
  'that a ticket did not print by hand can be read after an unlock, until it has %s',
  async (how) => {
    const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
    const { restaurant, id } = till;
    await till.fire();
    await till.run();
    const orderId = await restaurant.sql.value<string>('select id from orders where restaurant_id = $1', [
      id,
    ]);
    const { printKitchenTicket } = await import('../printKitchenTicket');
    const print = () => printKitchenTicket(id, { id: orderId, number: '1', raw: {} } as KitchenOrder, '');
    const ofTable = { restaurantId: id, dedupKey: 'table-payment:1:kitchen', orderIds: [orderId] };
    const comeOut = {
      'printed by hand': print,
      'printed by itself': till.deliver,
      'printed with its table': () => till.app.printDocument(ticket('T4', ofTable)),
      'been voided': async () => {
        await restaurant.sql(`update orders set status = 'voided' where id = $1`, [orderId]);
        await till.rest();
        await till.deliver();
      },
    };
    const titles = [];
    for (const paperOut of [true, false]) {
      till.printers.set('kitchen', { paperOut });
      await (paperOut ? print : comeOut[how])();
      till.app.showNotices([{ kind: 'staff', title: 'Staff login' }]);
      titles.push(till.app.noticeStore.get().map(({ title }) => title));
    }
    expect(titles).toEqual([['Kitchen ticket #1', 'Staff login'], ['Staff login']]);
    expect(till.printed()).toEqual(how === 'been voided' ? [] : [UNMARKED]);
    expect(await till.states()).not.toContain('blocked');
  },
);

test('a Bluetooth printer that does not answer holds up no ticket on USB', async () => {
  const till = await firingTill({ mobile: { roles: ['kitchen'] }, kitchen: { roles: ['kitchen'] } });
  till.printers.set('mobile', { fault: 'stall' });
  const { startTicketFireScheduler } = await import('./ticketFireScheduler');
  onTestFinished(startTicketFireScheduler(till.id));
  for (const count of [1, 2]) {
    await till.fire();
    await expect.poll(() => till.printed('kitchen'), { timeout: 20_000 }).toHaveLength(count);
  }

  till.printers.unplug('kitchen');
  await till.app.preparePaymentPrint(ticket('Soup', { restaurantId: till.id }));
  await expect.poll(till.states).toContain('blocked');
  till.printers.plugIn('kitchen', { permitted: true });
  await till.rest();
  await expect.poll(() => till.printed('kitchen'), { timeout: 10_000 }).toHaveLength(3);
});

test('the notice of a printer without paper goes once no ticket waits for it, and comes back with the next', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] }, counter: { roles: ['receipt'] } });
  // Staff may never settle a receipt that is in doubt.
  await till.app.setRoleAutomatic(till.id, 'receipt', true);
  till.printers.set('counter', { fault: 'partial' });
  const receipt = ticket('Bill', { restaurantId: till.id, kind: 'receipt', dedupKey: 'receipt:1' });
  expect(await till.app.printDocument(receipt)).toMatchObject({ state: 'unknown' });
  const { startTicketFireScheduler } = await import('./ticketFireScheduler');
  onTestFinished(startTicketFireScheduler(till.id));
  const titles = () => till.app.noticeStore.get().map(({ title }) => title);
  till.printers.set('kitchen', { paperOut: true });
  await till.fire();
  await expect.poll(titles, { timeout: 20_000 }).toEqual(['Kitchen printing']);
  await till.app.cancelFailedPrints(till.id);
  await expect.poll(titles, { timeout: 10_000 }).toEqual([]);
  // Nothing retries what staff have tried to print by hand.
  await till.app.printDocument(ticket('Soup', { restaurantId: till.id, dedupKey: 'kds:soup:1' }));
  await till.fire();
  for (const state of ['inactive', 'active'] as const) till.device.setAppState(state);
  await expect.poll(titles, { timeout: 20_000 }).toEqual(['Kitchen printing']);

  till.printers.set('kitchen', { paperOut: false });
  await till.rest();
  await expect.poll(titles, { timeout: 10_000 }).toEqual([]);
  expect(till.printed('kitchen')).toHaveLength(1);
});

test('without a kitchen printer a ticket waits, is reported once, and prints when there is one', async () => {
  const till = await firingTill({});
  await till.fire();
  await till.run();
  await till.deliver();
  await till.rest();
  await till.deliver();
  expect([await till.states(), till.notices.length]).toEqual([['blocked'], 1]);

  await till.app.setUpPrinter(till.printers, till.id, 'kitchen', { roles: ['kitchen'] });
  await till.deliver();
  expect(till.printed(), 'before the job has rested').toEqual([]);
  await till.rest();
  await till.deliver();
  expect(till.printed()).toHaveLength(1);
});

test('a first kitchen printer is not handed the tickets of other days', async () => {
  const till = await firingTill({});
  await till.fire();
  await till.restaurant.sql(
    "update orders set placed_at = placed_at - interval '13 hours' where restaurant_id = $1",
    [till.id],
  );
  await till.run();
  await till.deliver();
  await till.rest('-13 hours');
  await till.fire();
  await till.run();
  await till.app.setUpPrinter(till.printers, till.id, 'kitchen', { roles: ['kitchen'] });
  await till.deliver();
  expect([await till.states(), till.printed().length]).toEqual([['cancelled', 'sent'], 1]);
});

test('what a tablet has stored when it is put away still prints', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
  till.printers.set('kitchen', { fault: 'stall' });
  await till.fire();
  await till.fire();
  await till.run();
  const { startTicketFireScheduler } = await import('./ticketFireScheduler');
  onTestFinished(startTicketFireScheduler(till.id));
  await expect.poll(till.states).toEqual(['sending', 'queued']);
  till.device.setAppState('background');
  till.printers.set('kitchen', { fault: 'none' });
  await expect.poll(till.states).toEqual(['sent', 'sent']);
});
