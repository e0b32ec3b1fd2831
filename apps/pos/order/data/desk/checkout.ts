import { errorMessage } from '@/lib/errors';
import { payTab, sendTabUnpaid, type TabCheckout } from '@/payments/data/checkouts/tabCheckout';
import type { Tender } from '@/payments/data/posPayments';
import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import type { PendingLinkPayment } from '@/payments/model/pendingLinkPayment';
import { heldOrderOf } from '../../model/heldOrder';
import { quoteOfSavedDraft } from '../../model/orderPricing';
import { releaseTabEditingLock } from '../lease/leaseCalls';
import { getPosTabDraft } from '../tabs/posTabDrafts';
import { isDeskIdle } from './deskState';
import { releaseIfFired } from './fireAndVoid';
import type { OrderDesk } from './orderDesk';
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

/**
 * Saves the order, freezes it for printing and sends it on its way; a print that cannot be frozen stops nothing.
 * After a success the draft stays unready, so that nothing more is saved until the order is cleared.
 */
async function submitOrder(desk: OrderDesk, submit: (checkout: TabCheckout) => Promise<CheckoutPayment>) {
  const { tab } = desk.state.get().order;
  if (!tab) throw new Error('The active tab or staff session is missing.');
  const { restaurant, staff } = desk.till;
  desk.update({ draftReady: false });
  try {
    const [capture] = await Promise.all([capturePrint(desk), desk.flushTabDraft()]);
    return await submit({ restaurant, staff, tab, capture });
  } catch (error) {
    desk.update({ draftReady: true });
    throw error;
  }
}

export function completePayment(desk: OrderDesk, tender: Tender): Promise<CheckoutPayment> {
  return submitOrder(desk, (checkout) => payTab(checkout, tender));
}

/** Sends the order to the kitchen unpaid. */
export async function payLater(desk: OrderDesk): Promise<void> {
  await submitOrder(desk, sendTabUnpaid);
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
