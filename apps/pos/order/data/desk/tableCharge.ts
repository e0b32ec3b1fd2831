import { backendErrorCode, callRpc } from '@/app/backend/rpc';
import { getStoredOrder } from '@/tabs/data/posTabDrafts';
import { serviceChargeOf } from '../../model/serviceCharge';
import { isSealed, isTableTicket } from '../../model/tab';
import type { OrderDesk } from './orderDesk';

/**
 * A table pays a fixed service charge once, with whichever ticket is paid first. The backend never changes a draft that
 * a till holds, so the till asks about its saved ticket before it shows a total to pay.
 */
export async function claimTableCharge(desk: OrderDesk): Promise<void> {
  const { order, menu } = desk.state.get();
  if (!order.tab || !isTableTicket(order.tab) || serviceChargeOf(menu?.restaurant)?.type !== 'amount') return;
  const bearsCharge = await callRpc('claim_pos_ticket_service_charge', { p_tab_id: order.tab.id }).catch(
    // A backend without this function leaves the charge as staff have set it.
    (error) => (backendErrorCode(error) === 'PGRST202' ? null : Promise.reject(error)),
  );
  // One that waits for its timer cannot be saved, and has been changed by the backend.
  const stored = isSealed(order.tab) ? await getStoredOrder(order.tab.id) : null;
  const current = desk.state.get().order;
  if (current.tab?.id !== order.tab.id || bearsCharge !== current.serviceChargeRemoved) return;
  if (stored) desk.showStored(stored);
  else desk.changeOrder({ serviceChargeRemoved: !bearsCharge });
}
