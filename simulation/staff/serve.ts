import { errorMessage } from '@/lib/errors';
import { persist } from '../clock';
import { type Ending, getsLink, paysLast } from '../script';
import type { App } from '../till';
import { isPaid, settleBill } from './bills';
import { findDraft, fire, ringUp } from './drafts';
import { followLink, isLinkOut, startLink } from './links';
import { playTwist } from './twists';
import { ask, tenderOf, type Visit } from './visit';

async function press(app: App, visit: Visit, ending: Ending) {
  const { desk, state } = app;
  const leaveOrder = () => app.desk().end();
  if (ending === 'table') return desk().flushTabDraft().then(leaveOrder);
  if (ending === 'void') return app.voidCurrentTab(desk(), 'other');
  if (ending === 'fire' || ending === 'fire at a table') return fire(app);

  if (!state().checkoutPrices) await app.openCheckout(desk());
  if (!state().checkoutPrices) throw new Error(state().error);
  ask(visit, state().priced.totalAmountMinor);
  if (ending === 'pay later') return app.payLater(desk());
  if (getsLink(ending)) return startLink(app);
  await app.completePayment(desk(), tenderOf(visit.guest));
  visit.paidAt.add(desk().till.register.name);
  leaveOrder();
}

async function takeOrder(app: App, visit: Visit, ending: Ending) {
  const { state } = app;
  if ((await isLinkOut(app, visit)) || !(await findDraft(app, visit))) return;
  if (!state().checkoutPrices) await ringUp(app, visit);
  try {
    await press(app, visit, ending);
    if (state().order.tab) throw new Error(app.noticeStore.get().at(-1)?.message);
  } catch (error) {
    // A voided order leaves the screen by itself, as does any other once staff have backed out of it.
    const mustLeave = ending === 'void' || isPaid(error) || errorMessage(error).includes('Reopen it');
    if (visit.guest.cancelsOnFailure || mustLeave) app.desk().end();
    throw error;
  }
}

export async function serve(visit: Visit): Promise<void> {
  const { till, guest } = visit;
  const { name, ending, tender } = guest;
  const atTill = (what: string, work: (app: App, visit: Visit) => Promise<void>) =>
    persist(`${what} ${name}`, () => till.use((app) => work(app, visit)));

  await playTwist(visit, 'with the order on the screen');
  await atTill('serve', (app) => takeOrder(app, visit, ending));
  if (paysLast(ending)) {
    await playTwist(visit, 'with the bill to pay');
    await atTill('take the money of', settleBill);
  }
  if (getsLink(ending)) await followLink(visit);
  if (ending === 'changed method') await atTill('charge', (app) => takeOrder(app, visit, tender));
}
