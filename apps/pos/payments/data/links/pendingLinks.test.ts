import { createRestaurant, type TestRestaurant } from '@local-backend/testing/createRestaurant';
import { fireTab } from '@local-backend/testing/fireTab';
import type { RegisterOptions } from '@local-backend/testing/openRegister';
import { openSampleTab, sampleLine, saveLines } from '@local-backend/testing/sampleTab';
import { expect, it, vi } from 'vitest';
import { speedUpClock } from '@/platform/testing/speedUpClock';
import { sampleOrder } from '@/printing/testing/sampleOrder';
import { type TabRow, tabFromRow } from '@/tabs/model/tab';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';
import { loadPayments, PATIENTLY, printingTill } from '../../testing/printingTill';
import { withoutAdditions } from '../../testing/withoutAdditions';

const BOTH = ['receipt', 'ticket'];

async function tabletAt(restaurant: TestRestaurant, options?: RegisterOptions) {
  const till = await printingTill(restaurant, options);
  async function start() {
    const app = await till.device.startUnlocked(async () => ({
      ...(await loadPayments()),
      ...(await import('./pendingLinkStore')),
    }));
    await till.switchOn(app);
    await vi.waitUntil(() => app.pendingLinks.get().ready || app.pendingLinks.get().loadError, PATIENTLY);
    const session = () => app.pendingLinks.get().sessions[0]!;
    async function send(payment: PendingLinkPayment) {
      await app.startLinkPayment(payment);
      await vi.waitUntil(() => !session().state.get().busy, PATIENTLY);
    }
    return { ...app, session, send };
  }
  return { ...till, start };
}

async function tabletWithTab(options = {}) {
  const restaurant = await createRestaurant({ only: [], ...options });
  const { restaurantId } = restaurant;
  const tablet = await tabletAt(restaurant);
  const { device } = tablet;
  const { id } = await openSampleTab(restaurant, device.register);
  const row = await restaurant.sql.value<TabRow>('select to_jsonb(tabs) from tabs where id = $1', [id]);
  const payment: PendingLinkPayment = {
    tab: tabFromRow(row),
    restaurantId,
    staffName: 'Maya Patel',
    taxLabel: 'VAT',
    totalAmountMinor: 650,
    delivery: 'sms',
    phone: '+44 7700 900123',
    printSnapshot: sampleOrder({ restaurantId }, { id }),
  };

  const messages = async () =>
    (await restaurant.control<{ restaurantId?: string }[]>('outbox')).filter(
      (sms) => sms.restaurantId === restaurantId,
    );
  return {
    restaurant,
    ...tablet,
    payment,
    messages,
    key: `korvel.pending-link-payments.v1.${restaurantId}`,
    payByCard: () =>
      restaurant.rpc('complete_pos_external_card_payment', {
        p_tab_id: id,
        p_staff_id: device.register.staffId,
        p_is_test: false,
      }),
  };
}

it('starts one link for a tab, however often it is asked to', async () => {
  const { payment: wanted, start, messages } = await tabletWithTab();
  // As guests say their number, typed behind the country's code.
  const payment = { ...wanted, phone: '+44 07700 900123' };
  const app = await start();
  await Promise.all([app.startLinkPayment(payment), app.startLinkPayment(payment)]);
  await app.startLinkPayment({ ...payment, delivery: 'qr' });
  await vi.waitUntil(() => !app.session().state.get().busy, PATIENTLY);
  expect(await app.loadPendingLinks(payment.restaurantId)).toMatchObject([{ delivery: 'sms', sent: true }]);
  expect(await messages()).toMatchObject([{ to: '+447700900123' }]);
});

it('does not resend a link at a total that its pill and its ticket do not show', async () => {
  const { restaurant, device, payment, start, messages } = await tabletWithTab();
  const app = await start();
  await app.send(payment);
  await saveLines(restaurant, { id: payment.tab.id, staffId: device.register.staffId }, [
    sampleLine('Wine', 900),
  ]);
  await app.session().resend();
  expect(app.session().state.get().error).toContain('The total of this order has changed');
  expect(await messages()).toHaveLength(1);
});

it('asks no guest for a dish that another till adds while the link is being sent', async () => {
  const { restaurant, device, payment, start, messages } = await tabletWithTab();
  const app = await start();
  const tab = { id: payment.tab.id, staffId: device.register.staffId };
  device.beforeRequests('/api/pos/paylink', () => saveLines(restaurant, tab, [sampleLine('Wine', 900)]));
  await app.send(payment);
  expect(app.session().state.get().error).toContain('The total of this order has changed');
  expect(await messages()).toHaveLength(0);
});

it('resends a live link as a live one after the till was switched to test mode', async () => {
  const { restaurant, device, payment, start } = await tabletWithTab();
  const app = await start();
  await app.send(payment);
  device.keyValue.set(`korvel.test-mode.v1.${payment.restaurantId}`, 'true');
  await app.session().resend();
  await restaurant.control('pay-link');
  expect(
    await restaurant.sql.value('select is_test from orders where pos_tab_id = $1', [payment.tab.id]),
  ).toBe(false);
});

it('leaves it to staff to resend a link whose delivery was cut short', async () => {
  const { device, key, payment, start, messages } = await tabletWithTab();
  const strangers = [{ ...payment, restaurantId: 'elsewhere' }, { ...payment, printSnapshot: null }, 7];
  device.keyValue.set(key, JSON.stringify([...strangers, { ...payment, initialDeliveryStarted: true }]));
  const app = await start();
  expect(app.pendingLinks.get().tabIds).toEqual([payment.tab.id]);
  expect(app.session().state.get().error).toContain('Delivery was interrupted');

  await Promise.all([app.session().resend(), app.session().resend()]);
  expect(await messages()).toHaveLength(1);
  expect(device.keyValue.get(key)).not.toMatch(/restored|elsewhere/);
});

it.each([
  { store: 'pending-link-payments', value: '[{"cut off' },
  { store: 'pending-link-payments', value: '{"tab":1}' },
  { store: 'unsettled-checkouts', value: 'null' },
])('puts $value aside from $store, says so once and carries on', async ({ store, value }) => {
  const { device, payment, start, messages, hurryUntil } = await tabletWithTab();
  const key = `korvel.${store}.v1.${payment.restaurantId}`;
  device.keyValue.set(key, value);
  const app = await start();
  await app.send(payment);
  await hurryUntil(() => app.noticeStore.get().length > 0);
  expect(await messages()).toHaveLength(1);
  expect(device.keyValue.get(`${key}.unreadable`)).toBe(value);
  for (const notice of app.noticeStore.get()) notice.onDismiss?.();
  expect((await start()).noticeStore.get()).toEqual([]);
});

it('keeps a paid link through a failed load and a restart, then queues its receipt and ticket', async () => {
  const { restaurant, device, key, payment, start } = await tabletWithTab();
  const before = await start();
  await before.startLinkPayment(payment);
  await vi.waitUntil(() => before.session().state.get().sent, PATIENTLY);

  // The link reads as paid, but its confirmation cannot be had yet.
  await restaurant.sql('update pos_payment_link_status set paid_at = now() where tab_id = $1', [
    payment.tab.id,
  ]);
  await vi.waitUntil(() => before.session().state.get().confirmationError, PATIENTLY);
  expect(device.keyValue.has(key)).toBe(true);

  device.kill();
  await restaurant.control('pay-link');
  const after = await start();
  await vi.waitUntil(() => after.session().state.get().confirmation, PATIENTLY);
  await after.session().retryConfirmation();
  const kinds = (await after.listJobs(payment.restaurantId)).map(({ kind }) => kind);
  expect(kinds.sort()).toEqual(['kitchen', 'receipt']);
  expect(device.keyValue.has(key)).toBe(false);
});

type Tablet = Awaited<ReturnType<typeof tabletWithTab>>;

async function giveUpLink({ start, device }: Tablet, payment: PendingLinkPayment) {
  const app = await start();
  await app.send(payment);
  await app.session().changeMethod();
  device.kill();
}

const printsAfterRestart = async ({ start, settled }: Tablet) => settled(await start());

it('prints what was bought when a given-up link is paid after the lines changed to the same total', async () => {
  const tablet = await tabletWithTab();
  const { restaurant, device, payment } = tablet;
  await giveUpLink(tablet, payment);
  const tab = { id: payment.tab.id, staffId: device.register.staffId };
  await saveLines(restaurant, tab, [sampleLine('Salad', 650)], { p_note: 'No dressing' });
  await restaurant.control('pay-link');

  expect(await printsAfterRestart(tablet)).toEqual(BOTH);
  const [kitchen, receipt] = [tablet.textOf('ticket'), tablet.textOf('receipt')];
  expect(kitchen).toContain('Salad');
  expect(kitchen).toContain('No dressing');
  expect(receipt).toContain('Salad');
  expect(`${kitchen} ${receipt}`).not.toMatch(/Burger|Nut allergy/);
});

it('prints no ticket of a link’s order that the kitchen has made while its tablet was away', async () => {
  const tablet = await tabletWithTab({ now: new Date(Date.now() - 3_600_000).toISOString() });
  const { restaurant, device, payment, start } = tablet;
  await (await start()).send(payment);
  device.kill();
  await restaurant.control('pay-link');
  await restaurant.sql('update orders set kds_completed_at = placed_at where pos_tab_id = $1', [
    payment.tab.id,
  ]);
  expect(await printsAfterRestart(tablet)).toEqual(['receipt']);
});

it('prints no ticket of a link that was paid days ago, while its tablet was away', async () => {
  const awayMs = 2 * 86_400_000;
  const tablet = await tabletWithTab({ now: new Date(Date.now() - awayMs).toISOString() });
  const { restaurant, device, payment, start } = tablet;
  await (await start()).send(payment);
  device.kill();
  await restaurant.control('pay-link');
  await restaurant.advanceClock(awayMs);
  expect(await printsAfterRestart(tablet)).toEqual(['receipt']);
});

it('does not print a live order as a test because its link was first sent in test mode', async () => {
  const { restaurant, payment, start, settled, textOf } = await tabletWithTab();
  const app = await start();
  await app.send({ ...payment, printSnapshot: { ...payment.printSnapshot, isTest: true } });
  await restaurant.api('/api/pos/paylink', { tabId: payment.tab.id, isTest: false, delivery: 'qr' });
  await restaurant.control('pay-link');
  expect(await settled(app)).toEqual(BOTH);
  expect(textOf('ticket')).not.toContain('TEST');
});

it('follows the given-up link of an order in the kitchen until it is paid, and prints a receipt alone', async () => {
  const tablet = await tabletWithTab();
  const { restaurant, device, payment } = tablet;
  await fireTab(restaurant, device.register, payment.tab.id);
  const orderId = 'select id from orders where pos_tab_id = $1';
  const deferredOrderId = await restaurant.sql.value<string>(orderId, [payment.tab.id]);
  await giveUpLink(tablet, { ...payment, tab: { ...payment.tab, deferredOrderId } });

  const looks = device.recordRequests('/rest/v1/orders');
  const app = await tablet.start();
  await tablet.hurryUntil(() => looks.length > 1);
  await restaurant.control('pay-link');
  expect(await tablet.settled(app)).toEqual(['receipt']);
  // The till may have charged a card for it in the same moment.
  const message = expect.stringMatching(/was paid by its link.* refund one payment/);
  await vi.waitFor(() => expect(app.noticeStore.get()).toMatchObject([{ message }]));
});

it('lets go of a given-up link once its order has been paid at the counter', async () => {
  const tablet = await tabletWithTab();
  await giveUpLink(tablet, tablet.payment);
  await tablet.payByCard();
  expect(await printsAfterRestart(tablet)).toEqual([]);
});

it.each([
  { down: '/api/pos/orders', dish: 'Soup' },
  { down: 'order_items', dish: 'Burger' },
])('prints a paid link while reads of $down fail', async ({ down, dish }) => {
  const { restaurant, device, payment, start, settled, textOf } = await tabletWithTab();
  device.failRequests(down, Response.json({ message: 'Broken.' }, { status: 500 }));
  const app = await start();
  await app.send(payment);
  await restaurant.control('pay-link');
  expect(await settled(app)).toEqual(BOTH);
  expect(textOf('ticket')).toContain(dish);
});

it('prints a paid link though every answer takes four seconds', async () => {
  const { restaurant, device, payment, start, settled } = await tabletWithTab();
  const app = await start();
  await app.send(payment);
  speedUpClock();
  device.fetch = async (url, init) => {
    const answer = await fetch(url, init);
    return new Promise((resolve) => setTimeout(resolve, 4_000, answer));
  };
  await restaurant.control('pay-link');
  expect(await settled(app)).toEqual(BOTH);
});

it('prints the ticket of a link whose order was unfired, though the backend does not say so', async () => {
  const { restaurant, device, payment, start, settled } = await tabletWithTab();
  device.fetch = withoutAdditions;
  const app = await start();
  await app.send({ ...payment, tab: { ...payment.tab, deferredOrderId: 'unfired since' } });
  await restaurant.control('pay-link');
  expect(await settled(app)).toEqual(BOTH);
});

it.each(['paid at the counter', 'cancelled'])('closes a link whose tab was %s', async (ending) => {
  const { restaurant, payment, start, settled, payByCard } = await tabletWithTab();
  const app = await start();
  await app.send(payment);
  if (ending === 'cancelled')
    await restaurant.sql("update tabs set status = 'voided' where id = $1", [payment.tab.id]);
  else await payByCard();

  expect(await settled(app)).toEqual([]);
  expect(app.paymentToResume.get()).toBeNull();
  expect(app.pendingLinks.get()).toMatchObject({ sessions: [], openTabId: null });
  expect(app.noticeStore.get()).toMatchObject([{ message: expect.stringContaining(ending) }]);
});

it('opens the order whose method staff change, not the ticket that they chose before it', async () => {
  const { payment, start } = await tabletWithTab();
  const app = await start();
  const { draftToOpen, openDraft } = await import('@/tabs/data/handOffs');
  await app.send(payment);
  openDraft({ ...payment.tab, id: 'another' });
  await app.session().changeMethod();
  expect(app.paymentToResume.get()).toMatchObject(payment);
  expect(draftToOpen.get()).toBeNull();
});

it('hands back an order that another register has sent to the kitchen since its link, or taken back', async () => {
  const { restaurant, device, payment, start } = await tabletWithTab();
  const app = await start();
  const orderToResume = async (sent: PendingLinkPayment) => {
    await app.send(sent);
    await app.session().review();
    await app.session().changeMethod();
    return app.paymentToResume.get()?.tab.deferredOrderId;
  };
  const takenBack = { ...payment, tab: { ...payment.tab, deferredOrderId: 'unfired since' } };
  expect(await orderToResume(takenBack)).toBeUndefined();
  await fireTab(restaurant, device.register, payment.tab.id);
  const id = await restaurant.sql.value('select id from orders where pos_tab_id = $1', [payment.tab.id]);
  expect(await orderToResume(payment)).toBe(id);
});

it('goes out at a backend whose total of the tab is a penny off, and does not read as changed', async () => {
  const { restaurant, device, payment, start } = await tabletWithTab();
  device.fetch = withoutAdditions;
  await restaurant.sql('update tabs set total_amount = total_amount + 1 where id = $1', [payment.tab.id]);
  const app = await start();
  await app.send(payment);
  await app.session().review();
  expect(app.session().state.get()).toMatchObject({ sent: true, error: '', outdated: false });
});

it('says when the tab of a link has come to another amount', async () => {
  const { restaurant, device, payment, start } = await tabletWithTab();
  const app = await start();
  await app.send(payment);
  await app.session().review();
  expect(app.session().state.get().outdated).toBe(false);
  await saveLines(restaurant, { id: payment.tab.id, staffId: device.register.staffId }, [
    sampleLine('Steak', 2400),
  ]);
  await app.session().review();
  expect(app.session().state.get().outdated).toBe(true);
});

it('prints a slip whose job was cancelled, and another for a second QR payment of the tab', async () => {
  const { payment, start, printers } = await tabletWithTab();
  const slips = () => printers.printouts().filter(({ text }) => text.includes('Scan QR code to pay'));
  const app = await start();
  printers.unplug('counter');
  await app.send({ ...payment, delivery: 'qr' });
  expect(await app.cancelFailedPrints(payment.restaurantId)).toBe(1);
  printers.plugIn('counter', { permitted: true });
  await app.session().resend();
  expect(slips()).toHaveLength(1);

  await app.session().changeMethod();
  await app.send({ ...payment, delivery: 'qr' });
  expect(slips()).toHaveLength(2);
  expect(printers.printouts()).toHaveLength(4);
});
