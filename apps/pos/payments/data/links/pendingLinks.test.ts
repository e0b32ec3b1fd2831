import { createRestaurant } from '@backend/testing/createRestaurant';
import { fireTab } from '@backend/testing/fireTab';
import { openSampleTab, sampleLine, saveLines } from '@backend/testing/sampleTab';
import { expect, it, vi } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import { type TabRow, tabFromRow } from '@/order/model/tab';
import { jobDocument } from '@/printing/model/jobs/printJob';
import { sampleOrder } from '@/printing/testing/sampleOrder';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';

const PATIENTLY = { timeout: 15_000, interval: 20 };

async function tabletWithTab() {
  const restaurant = await createRestaurant({ only: [] });
  const { restaurantId } = restaurant;
  const device = await signedInDevice(restaurant);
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

  async function start() {
    const app = await device.startUnlocked(async () => ({
      ...(await import('./pendingLinks')),
      ...(await import('./pendingLinkStore')),
      ...(await import('./givenUpLinks')),
      ...(await import('@/printing/data/jobs/jobRows')),
    }));
    app.watchPendingLinks(restaurantId);
    await vi.waitUntil(() => app.pendingLinks.get().ready || app.pendingLinks.get().loadError, PATIENTLY);
    return { ...app, session: () => app.pendingLinks.get().sessions[0]! };
  }
  const messages = async () =>
    (await restaurant.control<{ restaurantId?: string }[]>('outbox')).filter(
      (sms) => sms.restaurantId === restaurantId,
    );
  return {
    restaurant,
    device,
    payment,
    start,
    messages,
    key: `korvel.pending-link-payments.v1.${restaurantId}`,
    givenUpLinks: () => device.keyValue.get(`korvel.given-up-links.v1.${restaurantId}`),
  };
}

it('starts one link for a tab, however often it is asked to', async () => {
  const { payment, start, messages } = await tabletWithTab();
  const app = await start();
  await Promise.all([app.startLinkPayment(payment), app.startLinkPayment(payment)]);
  await app.startLinkPayment({ ...payment, delivery: 'qr' });
  await vi.waitUntil(() => !app.session().state.get().busy, PATIENTLY);
  expect(await app.loadPendingLinks(payment.restaurantId)).toMatchObject([{ delivery: 'sms', sent: true }]);
  expect(await messages()).toHaveLength(1);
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

it('refuses new links while the stored ones cannot be read', async () => {
  const { device, key, payment, start } = await tabletWithTab();
  device.keyValue.set(key, '[{"cut off');
  const app = await start();
  expect(app.pendingLinks.get().loadError).toBe('Saved payment links could not be read.');
  await expect(app.startLinkPayment(payment)).rejects.toThrow('Wait for saved payment links');
  device.keyValue.delete(key);
  await app.reloadPendingLinks();
  expect(app.pendingLinks.get()).toMatchObject({ ready: true, loadError: '' });
});

const FIRED_OR_NOT = [
  { firedElsewhere: false, kinds: ['kitchen', 'receipt'] },
  { firedElsewhere: true, kinds: ['receipt'] },
];

it.each(FIRED_OR_NOT)(
  'keeps a paid link through a failed load and a restart, then queues $kinds',
  async ({ firedElsewhere, kinds }) => {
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
    if (firedElsewhere) await fireTab(restaurant, device.register, payment.tab.id);
    await restaurant.control('pay-link');
    const after = await start();
    await vi.waitUntil(() => after.session().state.get().confirmation, PATIENTLY);
    await after.session().retryConfirmation();
    expect((await after.listJobs(payment.restaurantId)).map(({ kind }) => kind).sort()).toEqual(kinds);
    expect(device.keyValue.has(key)).toBe(false);
  },
);

type Tablet = Awaited<ReturnType<typeof tabletWithTab>>;

async function giveUpLink({ start, device }: Tablet, payment: PendingLinkPayment) {
  const app = await start();
  await app.startLinkPayment(payment);
  await vi.waitUntil(() => !app.session().state.get().busy, PATIENTLY);
  await app.session().changeMethod();
  device.kill();
}

/** Starts the app again, and answers what it has queued by the time it lets go of its given-up links. */
async function printsAfterRestart({ start, givenUpLinks, payment }: Tablet) {
  const app = await start();
  await expect.poll(givenUpLinks, PATIENTLY).toBe('{}');
  const listed = await app.listJobs(payment.restaurantId);
  const jobs = await Promise.all(listed.map(({ id }) => app.getJob(payment.restaurantId, id)));
  return Object.fromEntries(jobs.map((job) => [job.kind, jobDocument(job).lines.join(' ')]));
}

it('prints what was bought when a given-up link is paid after the lines changed to the same total', async () => {
  const tablet = await tabletWithTab();
  const { restaurant, device, payment } = tablet;
  await giveUpLink(tablet, payment);
  const tab = { id: payment.tab.id, staffId: device.register.staffId };
  await saveLines(restaurant, tab, [sampleLine('Salad', 650)], { p_note: 'No dressing' });
  await restaurant.control('pay-link');

  const { kitchen, receipt } = await printsAfterRestart(tablet);
  expect(kitchen).toContain('Salad');
  expect(kitchen).toContain('No dressing');
  expect(receipt).toContain('Salad');
  expect(`${kitchen} ${receipt}`).not.toMatch(/Burger|Nut allergy/);
});

it('follows the given-up link of an order in the kitchen until it is paid, and prints a receipt alone', async () => {
  const tablet = await tabletWithTab();
  const { restaurant, device, payment } = tablet;
  await fireTab(restaurant, device.register, payment.tab.id);
  await giveUpLink(tablet, { ...payment, tab: { ...payment.tab, deferredOrderId: 'fired' } });

  const meanwhile = await tablet.start();
  await meanwhile.settleGivenUpLinks(payment.restaurantId, new AbortController().signal);
  device.kill();
  await restaurant.control('pay-link');
  expect(Object.keys(await printsAfterRestart(tablet))).toEqual(['receipt']);
});

it('lets go of a given-up link once its order has been paid at the counter', async () => {
  const tablet = await tabletWithTab();
  const { restaurant, device, payment } = tablet;
  await giveUpLink(tablet, payment);
  const charge = { p_tab_id: payment.tab.id, p_staff_id: device.register.staffId, p_is_test: false };
  await restaurant.rpc('complete_pos_external_card_payment', charge);
  expect(await printsAfterRestart(tablet)).toEqual({});
});
