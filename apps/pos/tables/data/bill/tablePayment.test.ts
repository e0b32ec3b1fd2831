import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { fireTab } from '@local-backend/testing/fireTab';
import { sampleLine } from '@local-backend/testing/sampleTab';
import { seatedTables, seatTable } from '@local-backend/testing/seatedTables';
import { expect, it, onTestFinished, vi } from 'vitest';
import { loadPayments, printingTill } from '@/payments/testing/printingTill';
import { withoutAdditions } from '@/payments/testing/withoutAdditions';

const PAY = 'complete_pos_table_payment';
const BOTH = ['receipt', 'ticket'];

async function checkoutOfTable(backend = fetch as typeof withoutAdditions) {
  const restaurant = await createRestaurant({ only: ['team', 'floor'] });
  const till = await printingTill(restaurant);
  const { device } = till;
  const table = await seatTable(restaurant, device.register, 'T4');
  const tabId = await table.addDraft();
  device.fetch = backend;

  async function start() {
    const app = await device.startUnlocked(async () => ({
      ...(await loadPayments()),
      ...(await import('./tableCheckout')),
      ...(await import('./tablePayment')),
      ...(await import('./settleTablePayment')),
      ...(await import('@/session/data/sessionStore')),
      ...(await import('@/kitchen/data/fires/fireCalls')),
      ...(await import('@/printing/data/sender/sendJob')),
      ...(await import('@/tabs/data/tabDraftWrites')),
    }));
    await till.switchOn(app);
    return { ...app, watch: () => onTestFinished(app.watchUnansweredTablePayments(restaurant.restaurantId)) };
  }

  const openTicketElsewhere = async () =>
    restaurant.anotherDevice().rpc('claim_pos_tab_edit', { p_tab_id: await table.addDraft([]) });

  const app = await start();
  const { selectedRestaurant, activeStaff } = app.session.get();
  const paid = { restaurantId: restaurant.restaurantId, sessionId: table.id, tableName: 'T4' };
  async function openCheckout(sessionId = table.id) {
    const of = { ...paid, sessionId, restaurant: selectedRestaurant!, staff: activeStaff! };
    return app.createTablePayment(await app.loadTableCheckout(of, new AbortController().signal));
  }
  const payment = await openCheckout();
  const opened = { restaurant, table, tabId, start, app, openCheckout, payment };
  return { ...till, ...opened, openTicketElsewhere };
}

it('waits for a line that this device is still saving, and then refuses the bill without it', async () => {
  const { table, tabId, app, payment, owed } = await checkoutOfTable();
  void app.queueTabEditRequest(async () => {
    await new Promise((resolve) => setTimeout(resolve, 100));
    await table.save(tabId, [sampleLine('Soup', 650), sampleLine('Coffee', 300)]);
  });
  await expect(payment.pay(app.CARD_TENDER)).rejects.toThrow('The table bill has changed.');
  expect(owed()).toEqual([]);
});

it.each([
  { when: 'in the same run' },
  { when: 'after a restart', restarts: true },
  { when: 'without the optional additions', backend: withoutAdditions },
  { when: 'while another till takes an order there', staysOpen: true },
])('prints a payment whose answer was lost, $when', async ({ restarts, backend, staysOpen }) => {
  const till = await checkoutOfTable(backend);
  const { device, start, app, payment, settled, textOf } = till;
  if (staysOpen) await till.openTicketElsewhere();
  const mend = device.failRequests(PAY);
  await expect(payment.pay(app.cashTender(2000, 0))).rejects.toThrow();
  mend();
  device.loseNextAnswer(PAY);
  await expect(payment.pay(app.cashTender(1000, 100))).rejects.toThrow();
  await expect(payment.pay(app.CARD_TENDER)).rejects.toThrow('already been paid');

  const after = restarts ? await start() : app;
  after.watch();
  expect(await settled(after)).toEqual(BOTH);
  expect(textOf('receipt')).toMatch(/Total paid.*£7\.50/s);
  expect(after.noticeStore.get()).toMatchObject([
    { message: 'The bill of £6.50 at T4 is paid. Do not charge it again.' },
  ]);
});

it.each([
  { when: 'before the checkout', isEarly: true },
  { when: 'during the checkout' },
  { when: 'during the checkout, without the optional additions', backend: withoutAdditions },
])(
  'a ticket that is taken back from the kitchen $when is paid all the same, and prints as a possible duplicate',
  async ({ isEarly, backend }) => {
    const { restaurant, device, tabId, app, openCheckout, settled, textOf } = await checkoutOfTable(backend);
    const { restaurantId, sql, rpc } = restaurant;
    await fireTab(restaurant, device.register, tabId, { snapshot: {} });
    const before = !isEarly && (await openCheckout());
    const p_order_id = await sql.value('select id from orders where pos_tab_id = $1', [tabId]);
    const { staffId } = device.register;
    await rpc('unfire_pos_ticket', { p_restaurant_id: restaurantId, p_order_id, p_staff_id: staffId });
    await (before || (await openCheckout())).pay(app.CARD_TENDER);
    expect(await settled(app)).toEqual(BOTH);
    expect(textOf('ticket')).toMatch(/DUPLICATE.*Soup/s);
  },
);

it('lists the tickets in their order, also when a later one was fired first', async () => {
  const { table, app, openCheckout, settled, textOf } = await checkoutOfTable();
  await table.addFired([sampleLine('Steak', 3000)]);
  await (await openCheckout()).pay(app.CARD_TENDER);
  expect(await settled(app)).toEqual(BOTH);
  expect(textOf('receipt')).toMatch(/Soup.*Steak/s);
});

it('books real money for a ticket that a device in test mode has fired', async () => {
  const { restaurant, device, tabId, app, openCheckout, settled } = await checkoutOfTable();
  await fireTab(restaurant, device.register, tabId, { isTest: true });
  await (await openCheckout()).pay(app.CARD_TENDER);
  const { restaurantId, sql } = restaurant;
  const isTest = 'select is_test from payment_transactions where restaurant_id = $1';
  expect(await sql.value(isTest, [restaurantId])).toBe(false);
  expect(await settled(app)).toEqual(['receipt']);
});

it('prints an unheard payment although the guests have paid for another round since', async () => {
  const till = await checkoutOfTable();
  const { device, table, app, payment } = till;
  await till.openTicketElsewhere();
  device.loseNextAnswer(PAY);
  await expect(payment.pay(app.CARD_TENDER)).rejects.toThrow();
  await table.addDraft([sampleLine('Coffee', 300)]);
  await (await till.openCheckout()).pay(app.CARD_TENDER);
  app.watch();
  expect(await till.settled(app)).toEqual(['receipt', 'receipt', 'ticket', 'ticket']);
});

it('prints a payment whose orders could not be read at first', async () => {
  const { device, app, payment, settled, textOf } = await checkoutOfTable();
  const mend = device.failRequests('/api/pos/orders');
  expect((await payment.pay(app.CARD_TENDER)).printWarning).toContain('Printing needs attention');
  mend();
  app.watch();
  expect(await settled(app)).toEqual(BOTH);
  expect(textOf('ticket')).toContain('Soup');
});

it('never charges for a try that did not arrive, tells staff of it after a restart, and keeps it while it may arrive', async () => {
  const { restaurant, device, start, app, payment, owed, hurryUntil, settled } = await checkoutOfTable();
  const mend = device.failRequests(PAY);
  await expect(payment.pay(app.CARD_TENDER)).rejects.toThrow();
  mend();
  const ticketReads = device.recordRequests('/rest/v1/tabs?');
  const after = await start();
  after.watch();
  // Two turns of the watch.
  await hurryUntil(() => ticketReads.length > 1);
  expect(await seatedTables(restaurant)).toEqual(['T4']);
  expect(owed()).toHaveLength(1);
  expect(after.noticeStore.get()).toMatchObject([{ title: 'Payment of £6.50 not recorded' }]);

  letTriesExpire();
  expect(await settled(after)).toEqual([]);
});

function letTriesExpire() {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5 * 60_000 });
  onTestFinished(() => void vi.useRealTimers());
}

it.each(['paid at another till', 'voided'])(
  'lets go of a try that did not arrive once its table is %s',
  async (ending) => {
    const { restaurant, device, table, app, payment, settled } = await checkoutOfTable();
    const mend = device.failRequests(PAY);
    await expect(payment.pay(app.CARD_TENDER)).rejects.toThrow();
    mend();
    const voiding = { ...table.at, p_staff_id: device.register.staffId, p_reason: 'other' };
    if (ending === 'voided') await restaurant.rpc('void_pos_table_session', voiding);
    else await table.pay(restaurant.anotherDevice());
    app.watch();
    expect(await settled(app)).toEqual([]);
    expect(app.noticeStore.get()).toEqual([]);
  },
);
