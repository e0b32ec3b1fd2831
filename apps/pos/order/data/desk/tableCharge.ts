import { unlessMissing, unlessRefused } from '@/app/backend/rpc';
import { callWhileAwaited } from '@/app/backend/whileAwaited';
import { refreshData } from '@/app/session/data/dataRefresh';
import { getStoredOrder } from '@/tabs/data/posTabDrafts';
import { serviceChargeOf } from '../../model/serviceCharge';
import { isSealed, isTableTicket } from '../../model/tab';
import type { DeskState } from './deskState';
import type { OrderDesk } from './orderDesk';

const hasFixedCharge = ({ menu }: DeskState) => serviceChargeOf(menu?.restaurant)?.type === 'amount';

/**
 * A table pays a fixed service charge once, with whichever ticket is paid first. The backend never changes a draft that
 * a till holds, so the till asks about its saved ticket before it shows a total to pay, and goes on asking while it does.
 * Null where there is nothing to ask.
 */
async function asksForTableCharge({ order }: DeskState): Promise<boolean | null> {
  if (!order.tab || !isTableTicket(order.tab)) return null;
  // A backend without this function leaves the charge as staff have set it.
  const params = { p_tab_id: order.tab.id };
  const answer = await callWhileAwaited('claim_pos_ticket_service_charge', params).catch(unlessMissing);
  return typeof answer === 'boolean' ? answer : null;
}

export async function claimTableCharge(desk: OrderDesk): Promise<void> {
  const before = desk.state.get();
  const bearsCharge = await asksForTableCharge(before);
  const { tab } = before.order;
  if (!tab || bearsCharge === null) return;
  if (bearsCharge && !hasFixedCharge(before)) {
    // It is new, and would be refused once the guest has paid without it.
    refreshData(desk.till.restaurant.id, 'menu').catch(() => undefined);
    throw new Error('The service charge has just changed. Check the new total, then try again.');
  }
  // One that waits for its timer cannot be saved, and has been changed by the backend.
  const stored = isSealed(tab) ? await getStoredOrder(tab.id) : null;
  const current = desk.state.get().order;
  if (current.tab?.id !== tab.id || bearsCharge !== current.serviceChargeRemoved) return;
  if (stored) desk.showStored(stored);
  else desk.changeOrder({ serviceChargeRemoved: !bearsCharge });
}

/** Whether the total on the screen still holds the charge, or still leaves it out. */
export async function keepsTableCharge(desk: OrderDesk): Promise<boolean> {
  const state = desk.state.get();
  if (!hasFixedCharge(state)) return true;
  const bearsCharge = await asksForTableCharge(state).catch(unlessRefused);
  return bearsCharge === null || bearsCharge !== state.order.serviceChargeRemoved;
}
