import { randomUUID } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { fireTab } from '@local-backend/testing/fireTab';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { openSampleTab, sampleLine } from '@local-backend/testing/sampleTab';
import { seatedTables, seatTable } from '@local-backend/testing/seatedTables';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { ChargedTab } from '@/payments/model/pendingLinkPayment';
import { loadPayments, PATIENTLY, printingTill } from '@/payments/testing/printingTill';
import { unreachable } from '@/platform/testing/testNetwork';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import { billLines } from '@/tables/model/tableBill';
import { lineSummaryRows } from '@/tabs/model/lineSummaryRows';
import { tabDiscountTotals } from '@/tabs/model/orderLines';
import { NOW } from '../../testing/atTheCounter';
import { campaignOf } from '../../testing/campaignOf';
import { openDesk } from '../../testing/openDesk';

const SAVE = 'save_pos_tab_draft';

const loadMore = async () => ({
  ...(await loadPayments()),
  ...(await import('@/tabs/data/handOffs')),
  ...(await import('@/kitchen/data/fires/ticketFireScheduler')),
  ...(await import('@/payments/data/unpaidHandOff')),
  ...(await import('@/tables/data/bill/tableCheckout')),
  ...(await import('@/tables/data/bill/tablePayment')),
  ...(await import('@/tables/data/bill/tableSummary')),
  ...(await import('@/tables/data/sessionTickets')),
  ...(await import('@/tables/data/sessionTicketApi')),
  ...(await import('@/tables/data/printSessionTickets')),
  ...(await import('@/tables/data/seatingApi')),
  ...(await import('@/tables/data/unfireTicket')),
  ...(await import('@/tables/data/bill/settleTablePayment')),
  ...(await import('./draftSaver')),
});

/** Table T4 has had Soup, for £6.50, and its second ticket is open on the desk, still empty. */
async function atTheTable(columns = {}) {
  const restaurant = await createRestaurant({ only: ['team', 'menu', 'floor'], columns });
  const { restaurantId } = restaurant;
  const till = await printingTill(restaurant);
  const app = await openDesk(till.device, restaurant, loadMore);
  await till.switchOn(app);
  const table = await seatTable(restaurant, till.device.register, 'T4');
  const firedId = await table.addFired();
  const tab = await app.getPosTab(await table.addDraft([]));
  await app.openTicket(tab);
  await app.whenEditable();

  const { signal } = new AbortController();
  const loadBill = ({ id } = table) =>
    app.loadTableCheckout({ ...app.desk().till, restaurantId, sessionId: id, tableName: 'T4' }, signal);
  const openBill = async (of = table) => (await loadBill(of)).tab.totalAmount;

  const loadFired = async () => {
    const orderId = await restaurant.sql.value<string>('select id from orders where pos_tab_id = $1', [
      firedId,
    ]);
    return app.loadUnpaidCheckout(app.desk().till, { orderId }, signal);
  };

  const moveParty = () =>
    restaurant.rpc('move_pos_table_session', {
      ...table.at,
      p_table_id: restaurant.seeded.floor.tableIds.T5,
    });
  const payTable = async () => app.createTablePayment(await loadBill()).pay(app.CARD_TENDER);
  /** At the table, with the ticket left as it is and opened again. */
  async function changeDiscount(discount: object | null) {
    await app.desk().flushTabDraft();
    app.desks.surround({ isActive: false });
    await table.change('discount', discount);
    app.desks.surround({ isActive: true });
    await app.whenEditable();
    await app.desk().flushTabDraft();
  }

  /** For one Calamari. */
  async function sendLink(charged: ChargedTab, printSnapshot: OrderPrintSnapshot) {
    await app.startLinkPayment({
      tab: charged,
      restaurantId,
      staffName: 'Maya Patel',
      taxLabel: 'VAT',
      totalAmountMinor: 850,
      delivery: 'sms',
      phone: '+44 7700 900123',
      printSnapshot,
    });
    await vi.waitUntil(() => app.pendingLinks.get().sessions[0]?.state.get().sent, PATIENTLY);
  }
  return {
    ...till,
    app,
    restaurant,
    restaurantId,
    table,
    firedId,
    tab,
    loadBill,
    openBill,
    moveParty,
    payTable,
    changeDiscount,
    sendLink,
    loadFired,
  };
}

it('a checkout takes the place of another that is still opening', async () => {
  const { app } = await atTheTable();
  await app.tap('Calamari');
  app.openUnpaidCheckout({ orderId: 'another' });
  await app.openCheckout(app.desk());
  expect(app.unpaidOrderToCollect.get()).toBeNull();
});

describe('the bill of a table', () => {
  it.each(['left', 'locked'])('stays shut over a dish that was unsaved as the screen was %s', async (how) => {
    const { app, device, restaurant, openBill } = await atTheTable();
    const mend = device.failRequests(SAVE);
    await app.tap('Calamari');
    await expect(app.desk().flushTabDraft()).rejects.toThrow();
    if (how === 'left') app.desks.surround({ isActive: false });
    else app.lock();
    await expect(openBill()).rejects.toThrow('T4 #2 has changes that are not saved');
    const neighbour = await seatTable(restaurant, device.register, 'T1');
    await neighbour.addDraft();
    expect(await openBill(neighbour)).toBe(650);

    mend();
    if (how === 'left') app.desks.surround({ isActive: true });
    else await app.unlock();
    await vi.waitFor(async () => expect(await openBill()).toBe(1500), PATIENTLY);
  });

  it('stays shut over a ticket that an unanswered save has set back', async () => {
    const { app, device, openBill } = await atTheTable();
    const arrive = device.delayNextRequest(SAVE);
    await app.tap('Calamari');
    await expect(app.desk().flushTabDraft()).rejects.toThrow();
    await app.tap('Burrata');
    await app.desk().flushTabDraft();
    app.desks.surround({ isActive: false });
    expect(await openBill()).toBe(2400);

    await arrive();
    await expect(openBill()).rejects.toThrow('T4 #2 has lost its last changes');
    app.desks.surround({ isActive: true });
    await app.whenEditable();
    await app.tap('Burrata');
    await app.desk().flushTabDraft();
    expect(await openBill()).toBe(2400);
  });

  it.each(['on its way', 'unsent'])('is not printed without a dish whose save is %s', async (save) => {
    const { app, device, table, textOf } = await atTheTable();
    await app.desk().flushTabDraft();
    device.beforeRequests(SAVE, async () => {
      await pause(500);
      if (save === 'unsent') throw unreachable();
    });
    await app.tap('Calamari');
    app
      .desk()
      .flushTabDraft()
      .catch(() => undefined);
    app.desks.surround({ isActive: false });
    const printing = app.printSessionTickets(app.desk().till.restaurant, table.id, 'T4');
    if (save === 'unsent') return expect(printing).rejects.toThrow('T4 #2 has changes that are not saved');
    await printing;
    await vi.waitFor(() => expect(textOf('ticket')).toContain('Tab total  £15.00'), PATIENTLY);
  });

  it.each(['on its way', 'unanswered'])('holds a dish whose save is %s', async (save) => {
    const { app, device, openBill, payTable } = await atTheTable();
    await app.desk().flushTabDraft();
    if (save === 'unanswered') device.loseNextAnswer(SAVE);
    await app.tap('Calamari');
    app.desks.surround({ isActive: false });
    expect(await openBill()).toBe(1500);

    // Back at the order screen, nobody is told that the dish was not saved.
    await payTable();
    app.forgetSettledOrder(app.desk());
    await vi.waitFor(() => expect(app.noticeStore.get()).toEqual([]), PATIENTLY);
  });

  it.each([
    { save: 'is unanswered', total: 1350 },
    { save: 'never arrived', total: 1500 },
  ])(
    'is discounted as a whole or not at all after a save that $save, and its ticket stays open',
    async (row) => {
      const { app, device, restaurantId, table, openBill } = await atTheTable();
      await app.desk().flushTabDraft();
      if (row.total === 1350) device.loseNextAnswer(SAVE);
      const mend = row.total === 1350 ? () => {} : device.failRequests(SAVE);
      await app.tap('Calamari');
      await app
        .desk()
        .flushTabDraft()
        .catch(() => undefined);
      app.desks.surround({ isActive: false });

      const tickets = app.createSessionTickets({ restaurantId, sessionId: table.id });
      const summary = app.createTableSummary(tickets, device.register.staffId);
      await summary.load();
      const value = { mode: 'percent', value: 1000, excludeModifiers: false, amountMinor: 0 } as const;
      await summary.save({ action: 'discount', value });
      expect(app.noticeStore.get().some(({ title }) => title === 'Could not update table')).toBe(
        row.total === 1500,
      );
      mend();
      app.desks.surround({ isActive: true });
      await app.whenEditable();
      await vi.waitFor(async () => expect(await openBill()).toBe(row.total), PATIENTLY);
    },
  );

  it.each(['the ticket on the desk', 'another ticket'])(
    'keeps a discount that is still on its way as staff go on with %s',
    async (ticket) => {
      const { app, device, restaurantId, table, tab, openBill } = await atTheTable();
      await app.tap('Calamari');
      await app.desk().flushTabDraft();
      const next = ticket === 'another ticket' ? await app.getPosTab(await table.addDraft()) : tab;
      const owed = (await openBill()) / 2;
      app.desks.surround({ isActive: false });
      const tickets = app.createSessionTickets({ restaurantId, sessionId: table.id });
      const summary = app.createTableSummary(tickets, device.register.staffId);
      await summary.load();

      const change = device.holdNextRequest('update_pos_table_summary');
      const value = { mode: 'percent', value: 5000, excludeModifiers: false, amountMinor: 0 } as const;
      const saving = summary.save({ action: 'discount', value });
      await change.held;
      app.desks.surround({ isActive: true });
      if (next !== tab) void app.openTicket(next);
      // Long enough for the ticket to be read, were it not to wait.
      setTimeout(change.release, 500);
      await saving;
      await vi.waitUntil(() => app.state().order.tab?.id === next.id, PATIENTLY);
      await app.whenEditable();
      await app.tap('Marinated olives');
      await app.desk().flushTabDraft();
      expect(await openBill()).toBe(owed + 400);
    },
  );

  it.each([true, false])(
    'stays as discounted when its ticket is opened again, and has its campaign back after that (combinable: %s)',
    async (combinable) => {
      const { app, restaurant, restaurantId, openBill, changeDiscount } = await atTheTable();
      const terms = { rewardValue: 20, combinable };
      const [deal] = await restaurant.sql.insert('marketing_campaigns', [
        { restaurant_id: restaurantId, configuration: terms },
      ]);
      app.desks.surround({ campaigns: [campaignOf(deal!.id, terms)], now: new Date() });
      await app.tap('Calamari');
      await app.desk().flushTabDraft();
      expect(await openBill()).toBe(650 + 680);
      await changeDiscount({ mode: 'percent', value: 5000, excludeModifiers: false });
      expect(await openBill()).toBe(325 + 340);
      await changeDiscount(null);
      await app.tap('Calamari');
      await app.desk().flushTabDraft();
      expect(await openBill()).toBe(650 + 680 + 680);
      const { id } = app.state().order.lines[0]!;
      app.setTabItemQuantity(app.desk(), id, 3);
      await changeDiscount({ mode: 'percent', value: 1000, excludeModifiers: false });
      app.setTabItemQuantity(app.desk(), id, 1);
      await app.desk().flushTabDraft();
      expect(await openBill()).toBe(585 + 680 - 204);
    },
  );
});

it("an order that could not be opened in an outage takes no table's empty ticket afterwards", async () => {
  const { app, device, table, restaurantId } = await atTheTable();
  device.online.set(false);
  await expect(app.createOrder(app.desk(), 'dine_in')).rejects.toThrow();
  device.online.set(true);
  await table.addDraft([]);
  await app.createOrder(app.desk(), 'dine_in');
  expect(await app.getActiveDayDraftTabs(restaurantId)).toHaveLength(3);
});

it('a party that is joined to another while its ticket is open pays no second fixed charge for service', async () => {
  const charge = { service_charge_type: 'amount', service_charge_amount: 300 };
  const { app, device, restaurant, restaurantId, table, openBill } = await atTheTable(charge);
  await table.change('service_charge', true);
  const { id: sessionId } = await seatTable(restaurant, device.register, 'T5');
  const { registerId, staffId } = device.register;
  const request = () => ({ registerId, staffId, requestId: randomUUID() });
  const { id } = await app.openSessionTicket({ restaurantId, sessionId }, request());
  await app.openTicket(await app.getPosTab(id));
  await app.tap('Calamari');
  await app.whenEditable();
  await app.desk().flushTabDraft();

  const { T4, T5 } = restaurant.seeded.floor.tableIds;
  await app.joinTables(restaurantId, [T4!, T5!], request());
  app.desk().takeInTab(await app.getPosTab(id));
  await app.tap('Burrata');
  await app.whenEditable();
  await app.desk().flushTabDraft();
  expect(await openBill()).toBe(650 + 300 + 850 + 900);
});

it('asks once at which table each ticket is, however often the tickets of a full house change', async () => {
  const { app, device, tab, restaurant } = await atTheTable();
  const neighbour = await seatTable(restaurant, device.register, 'T5');
  await neighbour.addDraft();
  const asked = device.recordRequests('get_pos_ticket_session');
  onTestFinished(app.desks.carousel.watch(tab, []));
  const shownIds = () => app.desks.carousel.data.get().pages.map((page) => page.tab.id);
  await expect.poll(shownIds, { timeout: 15_000 }).toHaveLength(2);
  const newestId = await neighbour.addDraft();
  await expect.poll(shownIds, { timeout: 15_000 }).toContain(newestId);
  expect(asked).toHaveLength(3);
});

it('a quick tab stays at the table that it gets while its last change of type is on its way', async () => {
  const { app, device, restaurant, restaurantId } = await atTheTable();
  await app.createOrder(app.desk(), 'to_go');
  await app.tap('Calamari');
  await app.whenEditable();
  await app.desk().flushTabDraft();
  const { id } = app.state().order.tab!;
  const change = device.holdNextRequest('change_pos_tab_order_type');
  const changing = app.convertOrder(app.desk(), 'quick_tab');
  await change.held;
  setTimeout(change.release, 500);
  const table = restaurant.seeded.floor.tableIds.T5!;
  await Promise.all([changing, app.assignQuickTabToTable(restaurantId, id, table, 2)]);
  expect(await app.getPosTab(id)).toMatchObject({ fulfillmentType: 'dine_in', displayName: 'T5' });
});

it.each([
  { dish: 'no dish', how: 'left', seated: [] },
  { dish: 'no dish', how: 'locked', seated: [] },
  { dish: 'a dish just tapped', how: 'left', seated: ['T4'] },
])('a table is free once it is paid and its ticket with $dish was $how', async ({ dish, how, seated }) => {
  const { app, restaurant, table } = await atTheTable();
  await table.pay(restaurant.anotherDevice());
  expect(await seatedTables(restaurant)).toEqual(['T4']);
  if (dish !== 'no dish') await app.tap('Calamari');
  if (how === 'left') app.desks.surround({ isActive: false });
  else app.lock();
  await app.queueTabEditRequest(async () => undefined);
  expect(await seatedTables(restaurant)).toEqual(seated);
});

describe.each([
  { refusal: 'a closed day', status: 'closed', more: 0 },
  { refusal: 'another total', status: 'open', more: 100 },
])('a card that is refused for $refusal', ({ status, more }) => {
  // A draft whose stored total differs is simply saved again.
  const draft = more ? [] : (['the ticket on the desk'] as const);
  it.each(['the table', 'its fired ticket', ...draft, 'a pay-later order', 'an online pickup'] as const)(
    'can be recorded for %s once that is mended',
    async (bill) => {
      const { app, device, restaurant, loadBill, loadFired } = await atTheTable();
      const { sql } = restaurant;
      await app.tap('Calamari');
      await app.openCheckout(app.desk());

      async function collecting(orderId: string) {
        const checkout = await app.loadUnpaidCheckout(
          app.desk().till,
          { orderId },
          new AbortController().signal,
        );
        return () => app.collectUnpaidOrder(app.desk().till, checkout, app.CARD_TENDER);
      }
      const checkouts = {
        async 'the table'() {
          const { pay } = app.createTablePayment(await loadBill());
          return () => pay(app.CARD_TENDER);
        },
        'its fired ticket': async () => collecting((await loadFired()).orderId),
        'the ticket on the desk': async () => () => app.completePayment(app.desk(), app.CARD_TENDER),
        async 'a pay-later order'() {
          const later = await openSampleTab(restaurant, device.register);
          const order = { p_tab_id: later.id, p_staff_id: later.staffId, p_is_test: false };
          const [placed] = await restaurant.rpc<{ order_id: string }[]>('submit_pos_pay_later', order);
          return collecting(placed!.order_id);
        },
        'an online pickup': async () =>
          collecting((await placeOnlineOrder(restaurant, { paid: false })).orderId),
      };
      const pay = await checkouts[bill]();

      async function change(by: number, day: string) {
        await sql('update pos_register_days set status = $1', [day]);
        await sql('update tabs set total_amount = total_amount + $1', [by]);
        await sql('update orders set customer_total_amount = customer_total_amount + $1', [by]);
      }
      await change(more, status);
      await expect(pay()).rejects.toThrow();
      await change(-more, 'open');
      await pay();
      expect(app.noticeStore.get()).toEqual([]);
    },
  );
});

describe('the paper of a party that has moved names its new table alone', () => {
  it('when its link is paid', async () => {
    const { app, restaurant, tab, moveParty, sendLink, settled, textOf } = await atTheTable();
    await app.tap('Calamari');
    await sendLink(tab, await app.prepareLinkSnapshot(app.desk()));
    await moveParty();
    await restaurant.control('pay-link');
    await settled(app);
    expect(textOf('ticket')?.match(/\bT\d\b/g)).toEqual(['T5']);
  });

  it('when its timer runs out', async () => {
    const { app, restaurant, restaurantId, moveParty, textOf } = await atTheTable();
    await app.tap('Calamari');
    const scheduledFor = new Date(Date.parse((await restaurant.advanceClock(0)).now) + 300_000).toISOString();
    await app.fireTicket(app.desk(), { ...NOW, print: true, scheduledFor });
    await moveParty();
    await restaurant.advanceClock(300_000);
    onTestFinished(app.startTicketFireScheduler(restaurantId));
    await vi.waitUntil(() => textOf('ticket'), PATIENTLY);
    expect(textOf('ticket')?.match(/\bT\d\b/g)).toEqual(['T5']);
  });
});

it.each([
  { print: true, again: 'fired', text: /POSSIBLE DUPLICATE OR CHANGE.*Calamari/s },
  { print: true, again: 'paid', text: /POSSIBLE DUPLICATE.*Calamari/s },
  { print: false, again: 'fired', text: /^(?!.*DUPLICATE).*Calamari/s },
])(
  'the next ticket of one that was taken back ($again since) is marked if the kitchen may have the first (printed: $print)',
  async ({ print, again, text }) => {
    const { app, device, printers, restaurant, restaurantId, tab } = await atTheTable();
    onTestFinished(app.startTicketFireScheduler(restaurantId));
    const tickets = () =>
      printers.printouts().flatMap((each) => (each.text.includes('Merchant') ? [] : [each.text]));
    await app.tap('Calamari');
    await app.fireTicket(app.desk(), { ...NOW, print });
    if (print) await vi.waitUntil(() => tickets().length === 1, PATIENTLY);
    const orderId = await restaurant.sql.value<string>('select id from orders where pos_tab_id = $1', [
      tab.id,
    ]);
    const order = { p_restaurant_id: restaurantId, p_order_id: orderId };
    await restaurant.rpc('unfire_pos_ticket', { ...order, p_staff_id: device.register.staffId });

    await app.openTicket(await app.getPosTab(tab.id));
    await app.whenEditable();
    if (again === 'fired') await app.fireTicket(app.desk(), { ...NOW, print: true });
    else {
      await app.openCheckout(app.desk());
      await app.completePayment(app.desk(), app.CARD_TENDER);
    }
    await vi.waitUntil(() => tickets().length === (print ? 2 : 1), PATIENTLY);
    expect(tickets().at(-1)).toMatch(text);
  },
);

it.each([
  { reads: 'succeed', text: /DUPLICATE.*Soup.*No nuts/s },
  { reads: 'break off', text: /DUPLICATE.*Soup/s },
])(
  'prints a ticket again that was taken back from the kitchen while its payment was open, as it is now if reads $reads',
  async ({ reads, text }) => {
    const { app, device, restaurant, restaurantId, table, firedId, loadFired, settled, textOf } =
      await atTheTable();
    const fired = await loadFired();
    const unfiring = { p_restaurant_id: restaurantId, p_order_id: fired.orderId };
    await restaurant.rpc('unfire_pos_ticket', { ...unfiring, p_staff_id: device.register.staffId });
    const changed = { ...sampleLine('Soup', 650), note: 'No nuts' };
    await table.save(firedId, [changed]);
    if (reads === 'break off') device.failRequests('/orders?');
    await app.collectUnpaidOrder(app.desk().till, fired, app.CARD_TENDER);
    expect(await settled(app)).toEqual(['receipt', 'ticket']);
    expect(textOf('ticket')).toMatch(text);
  },
);

it('takes real money by a link for a ticket that a device in test mode has fired', async () => {
  const { app, device, restaurant, restaurantId, table, sendLink } = await atTheTable();
  const firedId = await table.addDraft([sampleLine('Calamari', 850)]);
  await fireTab(restaurant, device.register, firedId, { isTest: true });
  const orderId = await restaurant.sql.value<string>('select id from orders where pos_tab_id = $1', [
    firedId,
  ]);
  const { tab, snapshot } = await app.loadUnpaidCheckout(
    app.desk().till,
    { orderId },
    new AbortController().signal,
  );
  await sendLink(tab, snapshot);
  await restaurant.control('pay-link');
  const modes = 'select is_test from payment_transactions where restaurant_id = $1';
  expect(await restaurant.sql(modes, [restaurantId])).toEqual([{ is_test: false }]);
});

it('guests who order by QR code can be served and pay, though their dishes lack the lists of what was not chosen', async () => {
  const { app, restaurant, restaurantId, table, loadBill } = await atTheTable();
  const { sessionId } = await restaurant.control<{ sessionId: string }>('order-by-qr');
  const strip = `update tab_items set configuration = configuration - '{variations,modifiers,tweaks}'::text[]`;
  await restaurant.sql(`${strip} where restaurant_id = $1`, [restaurantId]);
  const { entries } = await loadBill({ ...table, id: sessionId });
  expect(tabDiscountTotals(billLines(entries)).baseTotalMinor).toBe(1250);
  const { draft } = await app.getStoredOrder(entries[0]!.tab.id);
  expect(draft.items.flatMap(lineSummaryRows)).toEqual([]);
});
