import { pause, persist } from '../clock';
import type { App } from '../till';
import { ringUp } from './drafts';
import { playTwist } from './twists';
import type { Visit } from './visit';

const PHONE = '+44 7700 900123';

async function linkOf(app: App, { tabId }: Visit) {
  while (!app.pendingLinks.get().ready) await pause(50);
  return app.pendingLinks.get().sessions.find(({ payment }) => payment.tab.id === tabId);
}

export const isLinkOut = async (app: App, visit: Visit) => Boolean(await linkOf(app, visit));

/** From the open checkout. */
export async function startLink(app: App) {
  const { desk, state } = app;
  const { order, priced } = state();
  if (!order.tab) throw new Error('The order was taken away.');
  await app.startLinkPayment({
    tab: order.tab,
    restaurantId: desk().till.restaurant.id,
    staffName: desk().till.staff.fullName,
    taxLabel: priced.taxLabel,
    totalAmountMinor: priced.totalAmountMinor,
    checkoutDraft: { ...priced.draft, fulfillmentType: order.tab.fulfillmentType, deliveryDetails: null },
    delivery: 'sms',
    phone: PHONE,
    printSnapshot: await app.prepareLinkSnapshot(desk()),
  });
  app.desk().end();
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

/** "Change payment method" hands the order back to the order screen, which reopens its checkout. */
async function reopenCheckout(app: App, visit: Visit) {
  await giveLinkUp(app, visit);
  const payment = app.paymentToResume.get();
  app.paymentToResume.clear();
  if (payment?.tab.id === visit.tabId) await app.resumeCheckout(app.desks, payment);
}

/** A late save can change the order after it was read back. The link is refused then, and staff start it anew. */
async function seeLinkSent(app: App, visit: Visit) {
  const link = await linkOf(app, visit);
  if (!link) throw new Error('The link has been forgotten.');
  if (!link.state.get().sent) await link.resend();
  const { sent, error } = link.state.get();
  if (sent) return;
  if (error.includes('has changed')) {
    await reopenCheckout(app, visit);
    app.desk().update({ checkoutPrices: null });
    await ringUp(app, visit);
    await app.openCheckout(app.desk());
    await startLink(app);
  }
  throw new Error(error);
}

/** Sees a started link to its end. A guest whose link staff have given up pays it all the same. */
export async function followLink(visit: Visit) {
  const { guest, till } = visit;
  const atTill = (what: string, work: (app: App, visit: Visit) => Promise<void>) =>
    persist(`${what} the link of ${guest.name}`, () => till.use((app) => work(app, visit)));
  // A restart may have brought the draft back onto the screen.
  const clearScreen = () => till.use(async ({ desk }) => desk().end());

  await atTill('send', seeLinkSent);
  await clearScreen();
  await playTwist(visit, 'while the link is out');
  if (guest.ending === 'changed method') return atTill('change', reopenCheckout);
  if (guest.ending === 'given-up link') await atTill('give up', giveLinkUp);
  await persist(`let ${guest.name} pay`, () => guestPays(visit));
  await atTill('close', closeConfirmation);
  await playTwist(visit, 'with the link paid');
  await clearScreen();
}
