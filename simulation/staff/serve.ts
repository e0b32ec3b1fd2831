import { errorMessage } from '@/lib/errors';
import { pause, persist } from '../clock';
import { type Guest, paysByLink, sitsAtTable } from '../script';
import type { App, Till } from '../till';
import { followLink, isLinkOut, startLink } from './links';
import { openTableTicket, payTable } from './tables';
import { tenderOf, type Visit } from './visit';

const PATIENCE_MS = 20_000;

/** Waits until the order may be edited. A screen that has given the order up for good is restarted. */
async function whenEditable({ desk }: App, till: Till) {
  const giveUpAt = Date.now() + PATIENCE_MS;
  while (!desk.state.get().lease.editable) {
    if (desk.state.get().lease.lost) till.cutPower();
    if (Date.now() > giveUpAt)
      throw new Error(`The order is not editable: ${desk.state.get().lease.message}`);
    await pause(50);
  }
}

/** Brings the guest's draft onto the screen, or a new one. False when it has left the drafts: it went through. */
async function findDraft(app: App, visit: Visit): Promise<boolean> {
  const { desk } = app;
  const shownTabId = () => desk.state.get().order.tab?.id ?? null;
  if (sitsAtTable(visit.guest.ending)) visit.tabId ??= await openTableTicket(app, visit);
  if (visit.tabId === null) {
    // Only an order that is eaten here can be fired. A restart may have brought up somebody else's order.
    if (visit.guest.ending === 'fire') await app.createOrder(desk, 'dine_in');
    else if (shownTabId()) await app.createOrder(desk, 'to_go');
    else await app.tap(visit.guest.dishes[0]);
    // An app that lost power during the tap still times out later, when staff have long opened another tab.
    visit.tabId ??= shownTabId();
  } else if (shownTabId() !== visit.tabId) {
    const drafts = await app.getActiveDayDraftTabs(visit.till.restaurant.restaurantId);
    const draft = drafts.find(({ id }) => id === visit.tabId);
    if (!draft) return false;
    await app.openHandedDraft(desk, draft);
  }
  if (!visit.tabId || shownTabId() !== visit.tabId) throw new Error('The order did not open.');
  return true;
}

/** Adds whatever the draft still lacks. */
async function ringUp(app: App, visit: Visit) {
  const { desk } = app;
  const missing = [...visit.guest.dishes];
  for (const { title, quantity } of desk.state.get().order.lines) {
    for (let each = 0; each < quantity; each++) missing.splice(missing.indexOf(title), 1);
  }
  for (const dish of missing) await app.tap(dish);
  if (!app.editOrder(desk, { note: visit.guest.name })) throw new Error('The order was taken away.');
  visit.totalMinor = desk.state.get().priced.totalAmountMinor;
}

async function press(app: App, visit: Visit) {
  const { desk } = app;
  const { guest } = visit;
  if (guest.ending === 'table') return desk.flushTabDraft().then(desk.clearOrder);
  if (guest.ending === 'void') return app.voidCurrentTab(desk, 'other');
  if (guest.ending === 'fire' || guest.ending === 'fire at a table') {
    return app.fireTicket(desk, { course: null, rush: false, print: true, scheduledFor: null });
  }
  if (!desk.state.get().checkoutQuote) await app.openCheckout(desk);
  if (!desk.state.get().checkoutQuote) throw new Error(desk.state.get().error);
  if (guest.ending === 'pay later') return app.payLater(desk);
  if (paysByLink(guest.ending)) return startLink(app, visit);
  await app.completePayment(desk, tenderOf(guest));
  desk.clearOrder();
}

async function takeOrder(app: App, visit: Visit) {
  const { desk } = app;
  if ((await isLinkOut(app, visit)) || !(await findDraft(app, visit))) return;
  await whenEditable(app, visit.till);
  if (!desk.state.get().checkoutQuote) await ringUp(app, visit);
  try {
    await press(app, visit);
    if (desk.state.get().order.tab) throw new Error(app.noticeStore.get().at(-1)?.message);
  } catch (error) {
    // A voided order leaves the screen by itself, as does any other once staff have backed out of it.
    if (visit.guest.cancelsOnFailure || visit.guest.ending === 'void') desk.clearOrder();
    throw error;
  }
}

/** From the order's card on the kitchen display. */
async function collectPayment(app: App, { guest, tabId, till }: Visit) {
  const [order] = await till.restaurant.sql<{ id: string }>('select id from orders where pos_tab_id = $1', [
    tabId,
  ]);
  if (!order) return;
  const checkout = await app
    .loadUnpaidCheckout(app.desk.till, { orderId: order.id }, new AbortController().signal)
    .catch((error: unknown) =>
      errorMessage(error).includes('already been paid') ? null : Promise.reject(error),
    );
  if (!checkout) return;
  const pay = () => app.collectUnpaidOrder(app.desk.till, checkout, tenderOf(guest));
  await pay().catch(pay);
}

export async function serve(till: Till, guest: Guest): Promise<Visit> {
  const visit: Visit = { id: crypto.randomUUID(), guest, till, tabId: null, totalMinor: 0, wasWarned: false };
  await persist(`serve ${guest.name}`, () => till.use((app) => takeOrder(app, visit)));
  if (guest.ending === 'fire' || guest.ending === 'pay later') {
    await persist(`collect from ${guest.name}`, () => till.use((app) => collectPayment(app, visit)));
  }
  if (sitsAtTable(guest.ending)) {
    await persist(`settle the table of ${guest.name}`, () => till.use((app) => payTable(app, visit)));
  }
  if (paysByLink(guest.ending)) await followLink(visit);
  return visit;
}
