import { pause, persist } from '../clock';
import type { App } from '../till';
import type { Visit } from './visit';

const PHONE = '+44 7700 900123';

async function linkOf(app: App, { tabId }: Visit) {
  while (!app.pendingLinks.get().ready) await pause(50);
  return app.pendingLinks.get().sessions.find(({ payment }) => payment.tab.id === tabId);
}

export const isLinkOut = async (app: App, visit: Visit) => Boolean(await linkOf(app, visit));

/** From the open checkout. */
export async function startLink(app: App, visit: Visit) {
  const { desk } = app;
  const { order, priced } = desk.state.get();
  if (!order.tab) throw new Error('The order was taken away.');
  await app.startLinkPayment({
    tab: order.tab,
    restaurantId: desk.till.restaurant.id,
    staffName: desk.till.staff.fullName,
    taxLabel: priced.taxLabel,
    totalAmountMinor: visit.totalMinor,
    delivery: 'sms',
    phone: PHONE,
    printSnapshot: await app.prepareLinkSnapshot(desk),
  });
  desk.clearOrder();
}

async function seeLinkSent(app: App, visit: Visit) {
  const link = await linkOf(app, visit);
  if (!link) throw new Error('The link has been forgotten.');
  if (!link.state.get().sent) await link.resend();
  if (!link.state.get().sent) throw new Error(link.state.get().error);
}

async function giveLinkUp(app: App, visit: Visit) {
  await (await linkOf(app, visit))?.changeMethod();
  if (await isLinkOut(app, visit)) throw new Error('The link is still out.');
}

async function guestPays({ till: { restaurant }, tabId }: Visit) {
  const paid = await restaurant.sql('select from orders where pos_tab_id = $1', [tabId]);
  if (paid.length === 0) await restaurant.control('pay-link', { tabId });
}

async function closeConfirmation(app: App, visit: Visit) {
  if (visit.tabId) app.closePaymentLink(visit.tabId);
  if (await isLinkOut(app, visit)) throw new Error('The link has not been confirmed.');
}

/** Sees a started link to its end. A guest whose link staff have given up pays it all the same. */
export async function followLink(visit: Visit) {
  const { guest, till } = visit;
  const atTill = (what: string, work: (app: App, visit: Visit) => Promise<void>) =>
    persist(`${what} the link of ${guest.name}`, () => till.use((app) => work(app, visit)));

  await atTill('send', seeLinkSent);
  if (guest.ending === 'given-up link') await atTill('give up', giveLinkUp);
  await persist(`let ${guest.name} pay`, () => guestPays(visit));
  await atTill('close', closeConfirmation);
  // A restart may have brought the draft back onto the screen before it was paid.
  await till.use(async ({ desk }) => desk.clearOrder());
}
