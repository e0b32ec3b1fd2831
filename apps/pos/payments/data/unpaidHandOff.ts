import { createHandOff } from '@/session/data/handOff';
import { isAwaitingPayment, openPaymentLink } from './links/pendingLinks';
import type { UnpaidCheckoutRequest } from './unpaidCheckout';

export const unpaidOrderToCollect = createHandOff<UnpaidCheckoutRequest>();

/** Opens the panel of the link that this device has out for a tab, and answers whether there is one. */
export function openLinkOut(tabId?: string | null): boolean {
  if (!tabId || !isAwaitingPayment(tabId)) return false;
  openPaymentLink(tabId);
  return true;
}

/** Opens the checkout of an unpaid order over the current screen or, if its tab has a link out, that link's panel. */
export function openUnpaidCheckout(request: UnpaidCheckoutRequest, tabId?: string | null): void {
  // Another order's checkout may still be opening, and would come up beneath the panel.
  unpaidOrderToCollect.clear();
  if (!openLinkOut(tabId)) unpaidOrderToCollect.leave(request);
}
