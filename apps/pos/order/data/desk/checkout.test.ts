import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { sampleLine, saveLines } from '@local-backend/testing/sampleTab';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { loadPayments, PATIENTLY, printingTill } from '@/payments/testing/printingTill';
import { withoutAdditions } from '@/payments/testing/withoutAdditions';
import { datedAnswers } from '@/platform/testing/datedAnswers';
import { openDesk } from '../../testing/openDesk';
import { spoilNextPrint } from '../../testing/spoilNextPrint';

const CARD = 'complete_pos_external_card_payment';
const CASH = 'complete_pos_cash_payment_with_mode';
/** Reads what has become of an order that was sent off unheard. */
const LOOK = '/tabs?select=status%2Ctotal_amount';
const BOTH = ['receipt', 'ticket'];

const loadMore = async () => ({
  ...(await loadPayments()),
  ...(await import('@/kitchen/data/fires/ticketFireScheduler')),
  ...(await import('@/backend/rpc')),
});

/** A till with one saved dish on its screen. */
async function withOrder(backend = fetch as typeof withoutAdditions) {
  const restaurant = await createRestaurant({ only: ['team', 'menu'] });
  const till = await printingTill(restaurant);
  const { device } = till;
  device.fetch = backend;
  const app = await openDesk(device, restaurant, loadMore);
  await till.switchOn(app);
  await app.tap('Calamari');
  await app.whenEditable();
  await app.desk().flushTabDraft();

  return {
    ...till,
    app,
    restaurant,
    tab: app.state().order.tab!,
    pay: () => app.completePayment(app.desk(), app.CARD_TENDER),
    printed: () => till.settled(app),
    notices: () => app.noticeStore.get().map(({ title }) => title),
  };
}

describe.each([
  { backend: 'the local backend', send: undefined },
  { backend: 'a backend without the optional additions', send: withoutAdditions },
])('with $backend', ({ send }) => {
  it.each([
    { ending: 'card', lost: '', notices: [] },
    { ending: 'card', lost: CARD, notices: ['Payment went through'] },
    { ending: 'cash', lost: '', notices: [] },
    { ending: 'cash', lost: CASH, notices: ['Payment went through'] },
    { ending: 'later', lost: '', notices: [] },
    { ending: 'later', lost: 'submit_pos_pay_later', notices: ['Order went through'] },
  ])('prints $ending once and says $notices', async ({ ending, lost, notices }) => {
    const till = await withOrder(send);
    const { app } = till;
    await app.openCheckout(app.desk());
    if (lost) till.device.loseNextAnswer(lost);
    const tender = ending === 'cash' ? app.cashTender(1000, 50) : app.CARD_TENDER;
    const pressed = ending === 'later' ? app.payLater(app.desk()) : app.completePayment(app.desk(), tender);
    await (lost ? expect(pressed).rejects.toThrow() : pressed);
    expect(await till.printed()).toEqual(BOTH);
    expect(till.textOf('ticket')).toContain({ card: '\nPAID', cash: '\nCASH', later: 'NOT PAID' }[ending]);
    expect(till.notices()).toEqual(notices);
  });

  it('keeps the record of a request that may still arrive', async () => {
    const till = await withOrder(send);
    const { app, device } = till;
    await app.openCheckout(app.desk());
    const arrive = device.delayNextRequest(CARD);
    await expect(till.pay()).rejects.toThrow();

    const looks = device.recordRequests(LOOK);
    await till.hurryUntil(() => looks.length > 1 || till.owed().length === 0);
    await arrive();
    expect(await till.printed()).toEqual(BOTH);
  });

  it('prints the receipt of an unpaid order whose collection went unanswered', async () => {
    const till = await withOrder(send);
    const { app, device, restaurant } = till;
    await app.openCheckout(app.desk());
    await app.payLater(app.desk());
    const orderId = await restaurant.sql.value<string>('select id from orders where pos_tab_id = $1', [
      till.tab.id,
    ]);
    const unpaid = await app.loadUnpaidCheckout(app.desk().till, { orderId }, new AbortController().signal);
    device.loseNextAnswer(CARD);
    await expect(app.collectUnpaidOrder(app.desk().till, unpaid, app.CARD_TENDER)).rejects.toThrow();
    expect(await till.printed()).toEqual(['receipt', 'receipt', 'ticket']);
    expect(till.notices()).toEqual(['Payment went through']);
    // An open checkout then asks again, and shows the confirmation.
    await app.collectUnpaidOrder(app.desk().till, unpaid, app.CARD_TENDER);
    expect(till.notices()).toEqual([]);
  });

  it('owes nothing for a payment that was refused', async () => {
    const till = await withOrder(send);
    await till.app.openCheckout(till.app.desk());
    await expect(till.app.completePayment(till.app.desk(), till.app.cashTender(1, 0))).rejects.toThrow(
      'less',
    );
    expect(till.owed()).toEqual([]);
  });
});

it('prints the ticket of an unheard "Pay later" also when its money was taken before the till knew', async () => {
  const till = await withOrder();
  const { app, device, restaurant } = till;
  await app.openCheckout(app.desk());
  device.loseNextAnswer('submit_pos_pay_later');
  const mend = device.failRequests(LOOK);
  await expect(app.payLater(app.desk())).rejects.toThrow();
  const orderId = await restaurant.sql.value<string>('select id from orders where pos_tab_id = $1', [
    till.tab.id,
  ]);
  const unpaid = await app.loadUnpaidCheckout(app.desk().till, { orderId }, new AbortController().signal);
  await app.collectUnpaidOrder(app.desk().till, unpaid, app.CARD_TENDER);
  mend();
  expect(await till.printed()).toEqual(BOTH);
});

it.each(['card', 'later'])(
  'tells the kitchen when, and for when, an old draft was sent off (%s)',
  async (ending) => {
    const till = await withOrder();
    const { app, restaurant, tab } = till;
    const scheduledFor = new Date(Date.now() + 3_600_000).toISOString();
    await app.fireTicket(app.desk(), { course: null, rush: false, print: true, scheduledFor });
    await restaurant.sql("update tabs set opened_at = '2020-01-01' where id = $1", [tab.id]);
    await app.openTicket(await app.getPosTab(tab.id));
    await app.whenEditable();
    await app.openCheckout(app.desk());
    await (ending === 'later' ? app.payLater(app.desk()) : till.pay());
    expect(await till.printed()).toEqual(BOTH);
    expect(till.textOf('ticket')).toContain('Scheduled for pickup');
    expect(till.textOf('ticket')).not.toContain('01/01/20');
  },
);

it('prints what a late payment charged where the backend lets it charge a changed draft', async () => {
  const till = await withOrder(withoutAdditions);
  const { app } = till;
  await app.openCheckout(app.desk());
  const arrive = till.device.delayNextRequest(CARD);
  await expect(till.pay()).rejects.toThrow();
  await saveLines(
    { rpc: (name, params) => app.callRpc(name, params) as Promise<never> },
    { id: till.tab.id, staffId: till.device.register.staffId },
    [sampleLine('Steak', 2400)],
  );
  await arrive();
  expect(await till.printed()).toEqual(BOTH);
  expect(till.textOf('ticket')).toContain('Steak');
  expect(till.notices()).toEqual(['Payment went through']);
});

it('names the table to which a party has moved while its payment was on the way', async () => {
  const till = await withOrder();
  await till.app.openCheckout(till.app.desk());
  const arrive = till.device.delayNextRequest(CARD);
  await expect(till.pay()).rejects.toThrow();
  const move = "update tabs set display_name = 'T5', fulfillment_type = 'dine_in' where id = $1";
  await till.restaurant.sql(move, [till.tab.id]);
  await arrive();
  expect(await till.printed()).toEqual(BOTH);
  expect(till.textOf('ticket')).toContain('T5');
});

it('prints the ticket of a dish whose variation was deleted while the order was open', async () => {
  const till = await withOrder();
  const { app } = till;
  const variations = [{ variationGroupId: crypto.randomUUID(), variationId: crypto.randomUUID() }];
  const line = app.state().order.lines[0]!;
  app.editLine(app.desk(), line.id, () => ({ ...line, variations }));
  await app.openCheckout(app.desk());
  await till.pay();
  expect(await till.printed()).toEqual(BOTH);
  expect(till.textOf('ticket')).toContain('Calamari');
});

it('prints an order that could not be frozen from the backend, when its answer is lost', async () => {
  const till = await withOrder();
  const { app } = till;
  await app.openCheckout(app.desk());
  spoilNextPrint(till.device);
  till.device.loseNextAnswer(CARD);
  await expect(till.pay()).rejects.toThrow();
  expect(await till.printed()).toEqual(BOTH);
  expect(till.textOf('ticket')).toContain('Calamari');
  expect(till.notices()).toEqual(['Payment went through']);
});

it('prints a payment that staff press again, where a placed order has no draft any more', async () => {
  const till = await withOrder();
  const { app, device } = till;
  await app.openCheckout(app.desk());
  device.loseNextAnswer(CARD);
  device.failRequests('get_pos_tab_draft', Response.json(null));
  await expect(till.pay()).rejects.toThrow();
  await till.pay();
  expect(await till.printed()).toEqual(BOTH);
  expect(till.textOf('ticket')).toContain('Calamari');
});

it.each([
  { name: CARD, isPaidSince: true, news: [] },
  { name: CARD, isPaidSince: false, news: ['Payment of £8.50 not recorded'] },
  { name: 'submit_pos_pay_later', isPaidSince: true, news: [] },
  { name: 'submit_pos_pay_later', isPaidSince: false, news: ['Order not submitted'] },
])(
  'prints nothing and says $news when $name never arrived (paid at another register since: $isPaidSince)',
  async ({ name, isPaidSince, news }) => {
    const till = await withOrder();
    const { app, device, restaurant, tab } = till;
    await app.openCheckout(app.desk());
    till.device.delayNextRequest(name);
    await expect(name === CARD ? till.pay() : app.payLater(app.desk())).rejects.toThrow();
    if (isPaidSince) {
      app.lock();
      await restaurant.sql('delete from pos_tab_edit_occupancy where tab_id = $1', [tab.id]);
      const payment = { p_tab_id: tab.id, p_staff_id: device.register.staffId, p_is_test: false };
      await restaurant.anotherDevice().rpc(CARD, payment);
    }

    // Five minutes pass, in which the tablet's clock is set back by as much.
    device.fetch = datedAnswers(device.fetch, () => 5 * 60_000);
    expect(await till.printed()).toEqual([]);
    expect(till.notices()).toEqual(news);
  },
);

it('a ticket that its printer may not have printed stays announced until staff have seen to it', async () => {
  const till = await withOrder();
  const { app } = till;
  till.printers.set('counter', { fault: 'interrupted' });
  await app.openCheckout(app.desk());
  await till.pay();
  await vi.waitUntil(() => till.notices().length > 0, PATIENTLY);
  app.showNotices([{ kind: 'success', title: 'Ticket fired' }]);
  expect(till.notices()).toContain('Receipt Takeaway #1');

  await till.printed();
  const { restaurantId } = till.restaurant;
  onTestFinished(app.startTicketFireScheduler(restaurantId));
  for (const { id } of await app.listJobs(restaurantId)) await app.markJob(restaurantId, id, 'confirmed');
  await expect.poll(till.notices, PATIENTLY).not.toContain('Receipt Takeaway #1');
});

it('tells once of a printer that is away, however many orders are left to pay later', async () => {
  const till = await withOrder();
  const { app } = till;
  till.printers.unplug('counter');
  for (let order = 0; order < 2; order++) {
    await app.tap('Calamari');
    await app.whenEditable();
    await app.openCheckout(app.desk());
    await app.payLater(app.desk());
    await expect.poll(till.notices, PATIENTLY).toEqual(['Printing']);
  }
});
