import { loadTestMode } from '@/app/backend/testModeStore';
import { configurableItemsOf } from '@/item-config/model/buildConfigurableItems';
import { orderPrintSnapshot } from '@/printing/model/documents/orderPrintSnapshot';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import type { OrderDesk } from './orderDesk';

/** Freezes the current order for printing. */
export async function prepareLinkSnapshot({ state, till }: OrderDesk): Promise<OrderPrintSnapshot> {
  const { order, priced, lease, menu } = state.get();
  if (!lease.editable)
    throw new Error('Tab editing is paused. Wait for ownership before starting payment or printing.');
  if (!order.tab || !menu) throw new Error('Order context is unavailable.');
  const { restaurant, staff } = till;
  return orderPrintSnapshot({
    restaurantId: restaurant.id,
    restaurantName: restaurant.name,
    restaurantCallsign: restaurant.friendlyId,
    merchantAddress: restaurant.address,
    timezone: menu.restaurant.timezone,
    staffName: staff.fullName,
    tab: order.tab,
    items: priced.draft.items,
    note: order.note,
    isTest: await loadTestMode(restaurant.id),
    subtotal: priced.netSubtotalMinor,
    deliveryFee: priced.deliveryFeeMinor,
    taxLabel: priced.taxLabel,
    configurableItems: configurableItemsOf(menu),
  });
}
