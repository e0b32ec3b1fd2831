import { errorMessage } from '@/lib/errors';
import { payTab, sendTabUnpaid, type TabCheckout } from '@/payments/data/checkouts/tabCheckout';
import type { Tender } from '@/payments/data/posPayments';
import { unpaidOrderToCollect } from '@/payments/data/unpaidHandOff';
import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import type { PendingLinkPayment } from '@/payments/model/pendingLinkPayment';
import { doubtTabPrices } from '@/tabs/data/tabDraftWrites';
import { quoteOfSavedDraft } from '../../model/orderPricing';
import { releaseTabEditingLock } from '../lease/leaseCalls';
import { saveToSend } from './confirmStored';
import { isDeskIdle } from './deskState';
import { leaveIfSent, mayBeSent } from './fireAndVoid';
import type { OrderDesk } from './orderDesk';
import { capturePrint } from './printSnapshot';
import { DRAFT_UNAVAILABLE, replaceOrder, whenFree } from './switchingOrders';

/** The backend charges the saved draft, so the checkout opens only once that is what the screen shows. */
export async function openCheckout(desk: OrderDesk): Promise<void> {
  const state = desk.state.get();
  if (!isDeskIdle(state)) return;
  // Another order's checkout may still be opening, and would come up beneath this one.
  unpaidOrderToCollect.clear();
  await desk.whileBusy(async () => {
    desk.update({ error: '' });
    try {
      if (mayBeSent(state) && (await leaveIfSent(desk))) return;
      await saveToSend(desk);
      // Staff have gone to another screen.
      if (!desk.state.get().isActive) return;
      desk.update({ checkoutQuote: desk.state.get().priced.quote });
      // Tapped during the save, they are not on the bill.
      desk.dropWaitingLines();
    } catch (error) {
      desk.update({ error: errorMessage(error, 'The tab could not be saved before checkout.') });
    }
  });
}

/** Saves the order, freezes it for printing and sends it on its way; a print that cannot be frozen stops nothing. */
async function submitOrder(
  desk: OrderDesk,
  submit: (checkout: TabCheckout) => Promise<CheckoutPayment>,
): Promise<CheckoutPayment> {
  const { restaurant, staff } = desk.till;
  const { order, priced } = desk.state.get();
  if (!order.tab) throw new Error('The active tab or staff session is missing.');
  const tab = { ...order.tab, totalAmount: priced.totalAmountMinor };
  return desk.whileBusy(async () => {
    const [capture] = await Promise.all([capturePrint(desk), saveToSend(desk)]);
    try {
      return await submit({ restaurant, staff, tab, capture });
    } catch (error) {
      // Opened anew, the checkout saves the order anew.
      doubtTabPrices(tab.id);
      desk.update({ unconfirmed: { tabId: tab.id, by: 'payment' } });
      throw error;
    }
  });
}

export function completePayment(desk: OrderDesk, tender: Tender): Promise<CheckoutPayment> {
  return submitOrder(desk, (checkout) => payTab(checkout, tender));
}

/** Sends the order to the kitchen unpaid. */
export async function payLater(desk: OrderDesk): Promise<void> {
  await submitOrder(desk, sendTabUnpaid);
  desk.clearOrder();
}

/**
 * Reopens the checkout of a tab whose link was given up, at its stored amounts. It had no lease while the link was
 * out, so another device may have changed it.
 */
export async function resumeCheckout(desk: OrderDesk, link: PendingLinkPayment): Promise<void> {
  await whenFree(desk);
  const { order, lease } = desk.state.get();
  const leftTab = lease.editable && order.tab?.id !== link.tab.id ? order.tab : null;
  await replaceOrder(desk, async (signal) => {
    const { granted, ...stored } = await desk.prepareSwitch(link.tab.id, signal);
    if (stored.tab.status !== 'open') throw new Error(DRAFT_UNAVAILABLE);
    if (leftTab) await releaseTabEditingLock(leftTab.id);
    if (signal.aborted) return;
    const checkoutQuote = granted ? quoteOfSavedDraft(stored.draft) : null;
    desk.showStored(stored, { checkoutQuote });
  }).catch((error: unknown) => desk.update({ error: errorMessage(error, 'The tab could not be reopened.') }));
}
