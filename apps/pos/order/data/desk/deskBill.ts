import type { BillSource } from '@/payments/data/billWatch';
import { loadTabOutcome } from '@/payments/data/placedOrders';
import { type BillProblem, orderProblem } from '@/payments/model/billProblem';
import { getStoredOrder } from '@/tabs/data/posTabDrafts';
import { matchesSavedTabDraft } from '@/tabs/data/tabDraftWrites';
import { isStoredAsPriced } from '../../model/orderPricing';
import type { OrderDesk } from './orderDesk';

async function findProblem(desk: OrderDesk, tabId: string, signal: AbortSignal): Promise<BillProblem | null> {
  const { priced } = desk.state.get();
  const stored = await getStoredOrder(tabId, signal);
  if (stored.tab.status !== 'open') {
    // A timer may have placed the order meanwhile, which its payment then collects.
    const outcome = await loadTabOutcome(desk.till.restaurant.id, tabId, signal);
    return outcome.state === 'placed' ? orderProblem(outcome.order, priced.totalAmountMinor) : 'gone';
  }
  // One of this device's own saves, come late, is saved over before the payment.
  const isOurs = isStoredAsPriced(stored, priced) || matchesSavedTabDraft(tabId, stored.draft);
  return isOurs ? null : 'changed';
}

/** The lease keeps other tills from the order itself, but not from its table, which they can pay as a whole. */
export function deskBillSource(desk: OrderDesk, tabId: string): BillSource {
  return {
    billId: tabId,
    rows: [
      { table: 'tabs', filter: `id=eq.${tabId}` },
      { table: 'orders', filter: `pos_tab_id=eq.${tabId}` },
    ],
    findProblem: (signal) => findProblem(desk, tabId, signal),
  };
}
