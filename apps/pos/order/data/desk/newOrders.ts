import { startWalkIn } from '@/tabs/data/handOffs';
import { changeTabOrderType, createQsrTab } from '@/tabs/data/posTabDrafts';
import type { Tab } from '@/tabs/model/tab';
import type { DeliveryDetails, NewOrderType, OrderType } from '@/tabs/model/tabTypes';
import { showFailure } from '@/ui/notices/showNotices';
import { isDeskIdle } from './deskState';
import type { OrderDesk } from './orderDesk';

export const DESK_BUSY = 'Wait for the current tab to finish loading or saving.';

export function openTab(
  { till }: OrderDesk,
  fulfillmentType: OrderType,
  deliveryDetails?: DeliveryDetails,
): Promise<Tab> {
  const { restaurant, register, staff } = till;
  const at = { restaurantId: restaurant.id, registerId: register.id, staffId: staff.id };
  return createQsrTab({ ...at, fulfillmentType, deliveryDetails });
}

/** Opens a takeaway tab for the lines that are on the screen already. */
export async function ensureActiveTab(desk: OrderDesk): Promise<void> {
  if (desk.state.get().order.tab) return;
  const tab = await openTab(desk, 'to_go');
  const { order } = desk.state.get();
  if (!order.tab) desk.update({ order: { ...order, tab }, error: '' });
}

/** Changes the current order's type. Full service has the floor plan find it a table. */
export async function convertOrder(
  desk: OrderDesk,
  choice: NewOrderType,
  details?: DeliveryDetails,
): Promise<void> {
  const state = desk.state.get();
  const { tab } = state.order;
  if (!isDeskIdle(state)) throw new Error(DESK_BUSY);
  if (!tab) throw new Error('Select a tab first.');
  await desk.whileBusy(async () => {
    await desk.flushTabDraft();
    if (choice === 'dine_in_full_service') return startWalkIn(tab);
    const changed = await changeTabOrderType(desk.till.restaurant.id, tab.id, choice, details);
    if (desk.state.get().order.tab?.id === tab.id)
      desk.changeOrder({ tab: changed, deliveryFeeRemoved: false });
  });
}

export function moveQuickTab(desk: OrderDesk): Promise<void> {
  return convertOrder(desk, 'dine_in_full_service').catch((error: unknown) =>
    showFailure('Could not move quick tab', error),
  );
}
