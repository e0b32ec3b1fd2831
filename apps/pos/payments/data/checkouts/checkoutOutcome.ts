import { callRpc } from '@/app/backend/rpc';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import type { CheckoutRow } from '../../model/checkoutRow';

/** "open": the tab is still a draft. "gone": it ended in some other way, which sees to its own prints. */
type CheckoutOutcome =
  | { state: 'open' | 'gone' }
  | { state: 'paid'; payment: CheckoutPayment }
  | { state: 'unpaid'; order: CheckoutRow };

/** Whether a checkout on this device made the tab into an order. */
export async function loadCheckoutOutcome(restaurantId: string, tabId: string, signal: AbortSignal) {
  const params = { p_restaurant_id: restaurantId, p_tab_id: tabId };
  return (await callRpc('get_pos_checkout_outcome', params, signal)) as CheckoutOutcome;
}
