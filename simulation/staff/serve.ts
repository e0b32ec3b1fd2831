import { errorMessage } from '@/lib/errors';
import { persist } from '../clock';
import { type Ending, getsLink, sitsAtTable } from '../script';
import type { App } from '../till';
import { findDraft, fire, ringUp } from './drafts';
import { followLink, isLinkOut, startLink } from './links';
import { payTable } from './tables';
import { playTwist } from './twists';
import { ask, tenderOf, type Visit } from './visit';

async function press(app: App, visit: Visit, ending: Ending) {
  const { desk } = app;
  if (ending === 'table') return desk.flushTabDraft().then(desk.clearOrder);
  if (ending === 'void') return app.voidCurrentTab(desk, 'other');
  if (ending === 'fire' || ending === 'fire at a table') return fire(app);

  if (!desk.state.get().checkoutQuote) await app.openCheckout(desk);
  if (!desk.state.get().checkoutQuote) throw new Error(desk.state.get().error);
  ask(visit, desk.state.get().priced.totalAmountMinor);
  if (ending === 'pay later') return app.payLater(desk);
  if (getsLink(ending)) return startLink(app);
  await app.completePayment(desk, tenderOf(visit.guest));
  desk.clearOrder();
}

async function takeOrder(app: App, visit: Visit, ending: Ending) {
  const { desk } = app;
  if ((await isLinkOut(app, visit)) || !(await findDraft(app, visit))) return;
  if (!desk.state.get().checkoutQuote) await ringUp(app, visit);
  try {
    await press(app, visit, ending);
    if (desk.state.get().order.tab) throw new Error(app.noticeStore.get().at(-1)?.message);
  } catch (error) {
    // A voided order leaves the screen by itself, as does any other once staff have backed out of it.
    if (visit.guest.cancelsOnFailure || ending === 'void') desk.clearOrder();
    throw error;
  }
}

/** From the order's card on the kitchen display. */
async function collectPayment(app: App, visit: Visit) {
  const { guest, tabId, till } = visit;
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
  ask(visit, checkout.tab.totalAmount);
  const pay = () => app.collectUnpaidOrder(app.desk.till, checkout, tenderOf(guest));
  await pay().catch(pay);
}

export async function serve(visit: Visit): Promise<void> {
  const { name, ending, tender } = visit.guest;
  const atTill = (what: string, work: (app: App, visit: Visit) => Promise<void>) =>
    persist(`${what} ${name}`, () => visit.till.use((app) => work(app, visit)));

  await playTwist(visit, 'with the order on the screen');
  await atTill('serve', (app) => takeOrder(app, visit, ending));
  if (ending === 'fire' || ending === 'pay later') await atTill('collect from', collectPayment);
  if (sitsAtTable(ending)) await atTill('settle the table of', payTable);
  if (getsLink(ending)) await followLink(visit);
  if (ending === 'changed method') await atTill('charge', (app) => takeOrder(app, visit, tender));
}
