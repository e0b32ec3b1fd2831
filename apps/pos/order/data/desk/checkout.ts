import { readWithDeadline } from '@/backend/readWithDeadline';
import { errorMessage } from '@/lib/errors';
import { whenState } from '@/lib/store';
import { payTab, sendTabUnpaid, type TabCheckout } from '@/payments/data/checkouts/tabCheckout';
import type { Tender } from '@/payments/data/posPayments';
import { unpaidOrderToCollect } from '@/payments/data/unpaidHandOff';
import type { CheckoutPayment } from '@/payments/model/checkoutPayment';
import type { PendingLinkPayment } from '@/payments/model/pendingLinkPayment';
import { getPosTabDraft } from '@/tabs/data/posTabDrafts';
import { doubtTabPrices } from '@/tabs/data/tabDraftWrites';
import { priceOrder, quoteOfSavedDraft } from '../../model/orderPricing';
import { isDeskIdle } from './deskState';
import { leaveIfSent } from './fireAndVoid';
import type { OrderDesk } from './orderDesk';
import type { OrderDesks } from './orderDesks';
import { capturePrint } from './printSnapshot';
import { saveToSend } from './saveToSend';

/** Right after an unlock or a swipe the order is on the screen before this device may charge it. */
async function whenOpened({ state, update }: OrderDesk): Promise<void> {
  update({ isCheckoutDue: true });
  await whenState(
    state,
    ({ isCheckoutDue, loading, lease, waitingLines }) =>
      !isCheckoutDue || !(loading || lease.state === 'checking' || waitingLines.length > 0),
  );
}

/** The backend charges the saved draft, so the checkout opens only once that is what the screen shows. */
export async function openCheckout(desk: OrderDesk): Promise<void> {
  if (desk.state.get().isCheckoutDue) return;
  if (!desk.state.get().lease.editable) {
    await whenOpened(desk);
    // Staff have gone elsewhere.
    if (!desk.state.get().isCheckoutDue) return;
  }
  if (!isDeskIdle(desk.state.get())) return desk.update({ isCheckoutDue: false });
  // Another order's checkout may still be opening, and would come up beneath this one.
  unpaidOrderToCollect.clear();
  await desk.whileBusy(async () => {
    // Busy by now: in between, the lease would go to an order that staff have left.
    desk.update({ error: '', isCheckoutDue: false });
    try {
      if (await leaveIfSent(desk)) return;
      await saveToSend(desk);
      // Staff have gone to another screen.
      if (!desk.state.get().isActive) return;
      desk.update({ checkoutPrices: desk.state.get().priced });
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
      const payment = await submit({ restaurant, staff, tab, capture });
      // A lock has taken away the charge screen, which ends with the order.
      if (!desk.state.get().checkoutPrices) desk.end();
      return payment;
    } catch (error) {
      // Opened anew, the checkout saves the order anew.
      doubtTabPrices(tab.id);
      desk.update({ unconfirmed: 'payment' });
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
  desk.end();
}

/**
 * Reopens the checkout of a tab whose link was given up, at its stored amounts. It had no lease while the link was
 * out, so another device may have changed it.
 */
export async function resumeCheckout(
  desks: Pick<OrderDesks, 'openOrder'>,
  link: PendingLinkPayment,
): Promise<void> {
  const resumed = desks.openOrder(link.tab);
  // Busy until then, it is not saved at the prices of today's campaigns.
  await resumed.whileBusy(async () => {
    const whenOurs = () =>
      whenState(resumed.state, ({ lease, loading }) => !loading && lease.state !== 'checking');
    // Nobody is kept at the order in an outage.
    await readWithDeadline(whenOurs).catch(() => undefined);
    if (!resumed.state.get().lease.editable) return;
    try {
      const sealedDraft = await getPosTabDraft(link.tab.id);
      const { order, menu, isCurrent } = resumed.state.get();
      if (!isCurrent) return;
      const checkoutPrices = priceOrder({ ...order, sealedDraft }, quoteOfSavedDraft(sealedDraft), menu);
      resumed.update({ checkoutPrices });
      resumed.dropWaitingLines();
    } catch (error) {
      resumed.update({ error: errorMessage(error, 'The tab could not be reopened.') });
    }
  });
}
