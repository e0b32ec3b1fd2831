import { errorMessage } from '@/lib/errors';
import { sitsAtTable } from '../script';
import type { App } from '../till';
import { findDraft, saveDraft } from './drafts';
import { payTable } from './tables';
import { ask, orderIdOf, tenderOf, type Visit } from './visit';

export const isPaid = (error: unknown) => errorMessage(error).includes('already been paid');

/** From the order's card on the kitchen display. */
export async function collectPayment(app: App, visit: Visit) {
  const orderId = await orderIdOf(visit);
  const checkout = await app
    .loadUnpaidCheckout(app.desk().till, { orderId }, new AbortController().signal)
    .catch((error: unknown) => (isPaid(error) ? null : Promise.reject(error)));
  if (!checkout) return;
  ask(visit, checkout.tab.totalAmount);
  const pay = () => app.collectUnpaidOrder(app.desk().till, checkout, tenderOf(visit.guest));
  await (visit.guest.cancelsOnFailure ? pay() : pay().catch(pay));
  visit.paidAt.add(app.desk().till.register.name);
}

/** Takes the money of a guest who has had their meal. A ticket that lacks a dish is put right first, if the till says so. */
export async function settleBill(app: App, visit: Visit) {
  if (!sitsAtTable(visit.guest.ending)) return collectPayment(app, visit);
  try {
    await payTable(app, visit);
  } catch (error) {
    if (errorMessage(error).includes('has lost its last changes')) await saveDraft(app, visit);
    throw error;
  }
}

/** The same before the order has gone anywhere. One that is no longer there has been paid. */
export async function payAtCounter(app: App, visit: Visit) {
  const { desk, state } = app;
  if (!(await findDraft(app, visit))) return;
  await app.openCheckout(desk());
  if (!state().checkoutPrices) throw new Error(state().error);
  ask(visit, state().priced.totalAmountMinor);
  await app.completePayment(desk(), tenderOf(visit.guest));
  visit.paidAt.add(desk().till.register.name);
  app.desk().end();
}
