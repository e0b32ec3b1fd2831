import { errorMessage } from '@/lib/errors';
import {
  payTab,
  type SendOff,
  sendTabUnpaid,
  type TabCheckout,
  whileOnRecord,
} from '@/payments/data/checkouts/tabCheckout';
import { linkSent } from '@/payments/data/links/pendingLinks';
import { announceStillUnpaid } from '@/payments/data/paymentNotices';
import type { Tender } from '@/payments/data/posPayments';
import { unpaidOrderToCollect } from '@/payments/data/unpaidHandOff';
import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import type { PendingLinkPayment } from '@/payments/model/pendingLinkPayment';
import { hasTabCallFailed } from '@/tabs/data/tabCalls';
import { showNotices } from '@/ui/notices/showNotices';
import { heldOrderOf } from '../../model/heldOrder';
import { quoteOfSavedDraft } from '../../model/orderPricing';
import { isTableTicket, type Tab } from '../../model/tab';
import { posTabTitle } from '../../model/tabTitles';
import { releaseTabEditingLock, releaseUnawaited } from '../lease/leaseCalls';
import { confirmStoredOrder } from './confirmStored';
import type { OrderDesk } from './orderDesk';
import { may } from './orderState';
import { capturePrint } from './printSnapshot';
import { DRAFT_UNAVAILABLE, leaveRemovedOrder, missOrder, replaceOrder } from './switchingOrders';

/**
 * Guests who may be paying already keep the campaigns that they were shown. A new service charge or tax is asked for all the
 * same, and charged only once it is stored.
 */
const storeShownTotal = (desk: OrderDesk, { totalAmount }: Tab) =>
  desk.flushTabDraft({ again: totalAmount !== desk.state.get().priced.totalAmountMinor });

/** The backend charges the saved draft, so the checkout opens only once that is what the screen shows. */
export async function openCheckout(desk: OrderDesk): Promise<void> {
  if (!may(desk.state.get(), 'act')) return;
  // Another order's checkout may still be opening, and would come up beneath this one.
  unpaidOrderToCollect.clear();
  await desk.whileBusy(async () => {
    desk.update({ error: '' });
    try {
      const { tab, draft } = await confirmStoredOrder(desk);
      // It has been fired or paid after all, and must not be asked for again.
      if (tab.status !== 'open') return void (await leaveRemovedOrder(desk));
      // A guest who may be paying already is asked for the same again.
      if (tab.totalAmount !== desk.state.get().priced.totalAmountMinor)
        desk.update({ checkoutQuote: quoteOfSavedDraft(draft) });
      await storeShownTotal(desk, tab);
      desk.update({ checkoutQuote: desk.state.get().priced.quote });
    } catch (error) {
      const message = errorMessage(error, 'The tab could not be saved before checkout.');
      desk.update({ checkoutQuote: null, error: message });
    }
  });
}

/** An open checkout has been read back already. Only a stray request, or a change at its table, can have upset it. */
async function tabToCharge(desk: OrderDesk, shown: Tab): Promise<Tab> {
  if (!desk.state.get().checkoutQuote || hasTabCallFailed(shown.id) || isTableTicket(shown))
    return (await confirmStoredOrder(desk)).tab;
  await desk.flushTabDraft();
  return shown;
}

/** Saves the order, freezes it for printing and sends it on its way; a print that cannot be frozen stops nothing. */
async function submitOrder(
  desk: OrderDesk,
  sendOff: SendOff,
  submit: (checkout: TabCheckout) => Promise<CheckoutPayment>,
) {
  const { restaurant, staff } = desk.till;
  const { order, priced } = desk.state.get();
  if (!order.tab) throw new Error(DRAFT_UNAVAILABLE);
  const shown = { ...order.tab, totalAmount: priced.totalAmountMinor };

  async function submitAsStored() {
    const tab = await tabToCharge(desk, shown);
    const capture = await capturePrint(desk);
    return desk.sendForTab(tab.id, () => submit({ restaurant, staff, tab, capture }));
  }
  return desk.whileBusy(() => whileOnRecord({ restaurant, staff, tab: shown }, sendOff, submitAsStored));
}

export function completePayment(desk: OrderDesk, tender: Tender): Promise<CheckoutPayment> {
  return submitOrder(desk, tender.method, (checkout) => payTab(checkout, tender));
}

/** Sends the order to the kitchen unpaid. */
export async function payLater(desk: OrderDesk): Promise<void> {
  await submitOrder(desk, 'pay later', async (checkout) => {
    const payment = await sendTabUnpaid(checkout);
    desk.clearOrder();
    return payment;
  });
}

/** Its link may have been on the way at a lock, and the next order be up by now. */
export function leaveChargedOrder(desk: OrderDesk, tabId: string): void {
  if (desk.state.get().order.tab?.id === tabId) desk.clearOrder();
}

/** Its guest may yet pay at any till. Until the link is out, a dish that is tapped there would be asked for with it. */
export async function leaveLinkedOrder(desk: OrderDesk, tabId: string): Promise<void> {
  leaveChargedOrder(desk, tabId);
  await linkSent(tabId);
  releaseUnawaited(tabId);
}

function announceNewBill(): undefined {
  const message = 'This order has changed since its link was sent. Check the new total with the customer.';
  showNotices([{ kind: 'info', size: 'large', title: 'Order changed', message }]);
}

/**
 * Reopens the checkout of a tab whose link was given up, at its stored amounts. It had no lease while the link was
 * out, so another device may have changed it or may have it open.
 */
export async function resumeCheckout(desk: OrderDesk, link: PendingLinkPayment): Promise<void> {
  const { order, lease } = desk.state.get();
  const leftTab = lease.editable && order.tab?.id !== link.tab.id ? order.tab : null;
  let isOpen = true;
  async function reopen(signal: AbortSignal) {
    const { granted, tab, draft } = await desk.lock.prepareSwitch(link.tab.id, signal);
    isOpen = tab.status === 'open';
    if (!isOpen) throw new Error(DRAFT_UNAVAILABLE);
    if (leftTab) await releaseTabEditingLock(leftTab.id);
    if (signal.aborted) return;
    desk.showOrder(heldOrderOf(tab, draft), { ownTabId: null, astray: null });
    if (granted) desk.update({ checkoutQuote: quoteOfSavedDraft(draft) });
    if (desk.state.get().priced.totalAmountMinor !== link.totalAmountMinor) announceNewBill();
  }
  await replaceOrder(desk, reopen, posTabTitle(link.tab)).catch((error: unknown) => {
    desk.update({ error: errorMessage(error, 'The tab could not be reopened.') });
    missOrder(desk, link.tab);
  });
  const { order: reopened, checkoutQuote } = desk.state.get();
  if (isOpen && reopened.tab?.id !== link.tab.id) announceStillUnpaid(link.tab);
  // Should it fail, the payment is refused.
  if (reopened.tab && checkoutQuote) await storeShownTotal(desk, reopened.tab).catch(() => undefined);
}
