import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { errorMessage } from '@/lib/errors';
import { problemSentence } from '@/lib/posErrorMessages';
import { loadCheckoutOutcome } from '@/payments/data/checkouts/checkoutOutcome';
import { forgetCheckout, sendOnRecord } from '@/payments/data/checkouts/checkoutRecords';
import {
  completePosPayment,
  submitPosPayLater,
  type TabCharge,
  type Tender,
} from '@/payments/data/posPayments';
import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import { checkoutDocument, printingWarning } from '@/payments/model/paymentDocuments';
import type { PendingLinkPayment } from '@/payments/model/pendingLinkPayment';
import { heldOrderOf } from '../../model/heldOrder';
import { quoteOfSavedDraft } from '../../model/orderPricing';
import type { Tab } from '../../model/tab';
import { releaseTabEditingLock } from '../lease/leaseCalls';
import { getPosTabDraft } from '../tabs/posTabDrafts';
import { isDeskIdle } from './deskState';
import { releaseIfFired } from './fireAndVoid';
import type { OrderDesk } from './orderDesk';
import { queuePayLaterPrints, reportPayLaterPrint } from './payLaterPrints';
import { capturePrint } from './printSnapshot';
import { replaceOrder } from './switchingOrders';
import { claimTableCharge } from './tableCharge';

/** The backend charges the saved draft, so the checkout opens only once that is current. */
export async function openCheckout(desk: OrderDesk): Promise<void> {
  if (!isDeskIdle(desk.state.get())) return;
  await desk.whileBusy(async () => {
    desk.update({ error: '' });
    try {
      if (await releaseIfFired(desk)) return;
      await desk.flushTabDraft();
      await claimTableCharge(desk);
      desk.update({ checkoutQuote: desk.state.get().priced.quote });
    } catch (error) {
      desk.update({ error: errorMessage(error, 'The tab could not be saved before checkout.') });
    }
  });
}

/** A timer that runs out during the checkout prints the kitchen's ticket itself. In doubt, two are better than none. */
async function wasFiredByTimer(restaurantId: string, tab: Tab): Promise<boolean> {
  if (!tab.fireScheduledAt) return false;
  return readWithDeadline((signal) => loadCheckoutOutcome(restaurantId, tab.id, signal)).then(
    ({ state }) => state === 'gone',
    () => false,
  );
}

/**
 * Saves the order, freezes it for printing and sends it on its way; a print that cannot be frozen stops nothing.
 * After a success the draft stays unready, so that nothing more is saved until the order is cleared.
 */
async function submitOrder(desk: OrderDesk, submit: (charge: TabCharge) => Promise<CheckoutPayment>) {
  const { tab } = desk.state.get().order;
  if (!tab) throw new Error('The active tab or staff session is missing.');
  const { restaurant, staff } = desk.till;
  desk.update({ draftReady: false });
  try {
    const [capture] = await Promise.all([capturePrint(desk), desk.flushTabDraft()]);
    const send = () => submit({ restaurantId: restaurant.id, staffId: staff.id, tabId: tab.id });
    const payment = await ('snapshot' in capture ? sendOnRecord(capture.snapshot, send) : send());
    return { capture, payment, wasInKitchen: await wasFiredByTimer(restaurant.id, tab) };
  } catch (error) {
    desk.update({ draftReady: true });
    throw error;
  }
}

/** Once the backend has taken the payment, whatever goes wrong is only a warning on it. */
export async function completePayment(desk: OrderDesk, tender: Tender): Promise<CheckoutPayment> {
  const pay = (charge: TabCharge) => completePosPayment({ ...charge, ...tender });
  const { capture, payment: taken, wasInKitchen } = await submitOrder(desk, pay);
  const payment = { ...taken, staffName: taken.staffName.trim() || desk.till.staff.fullName };
  if ('problem' in capture) {
    const reason = problemSentence(capture.problem, 'Unknown error');
    return { ...payment, printWarning: `Printing could not capture this order: ${reason}` };
  }
  if (wasInKitchen) await forgetCheckout(capture.snapshot);
  try {
    return {
      ...payment,
      receiptPrint: checkoutDocument('receipt', capture.snapshot, payment),
      kitchenPrint: wasInKitchen ? undefined : checkoutDocument('kitchen', capture.snapshot, payment),
    };
  } catch (error) {
    return { ...payment, printWarning: printingWarning(error) };
  }
}

/** Sends the order to the kitchen unpaid. */
export async function payLater(desk: OrderDesk): Promise<void> {
  const { capture, payment, wasInKitchen } = await submitOrder(desk, submitPosPayLater);
  if ('snapshot' in capture) {
    await queuePayLaterPrints(capture.snapshot, payment, { wasInKitchen });
    await forgetCheckout(capture.snapshot);
  } else {
    reportPayLaterPrint(payment, errorMessage(capture.problem, 'The print snapshot could not be prepared.'));
  }
  desk.clearOrder();
}

/** Reopens the checkout of a tab whose link was given up, at the amounts that the customer was asked for. */
export function resumeCheckout(
  desk: OrderDesk,
  { tab, checkoutDraft, restored }: PendingLinkPayment,
): Promise<void> {
  const { order, lease } = desk.state.get();
  const leftTab = lease.editable && order.tab?.id !== tab.id ? order.tab : null;
  return replaceOrder(desk, async (signal) => {
    const draft = (!restored && checkoutDraft) || (await getPosTabDraft(tab.id, signal));
    if (leftTab) await releaseTabEditingLock(leftTab.id);
    if (!signal.aborted)
      desk.update({ order: heldOrderOf(tab, draft), checkoutQuote: quoteOfSavedDraft(draft) });
  }).catch((error: unknown) => desk.update({ error: errorMessage(error, 'The tab could not be reopened.') }));
}
