import { configurableItemsOf } from '@/menu/model/buildConfigurableItems';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import type { Restaurant } from '@/session/model/account';
import type { StaffMember } from '@/session/model/register';
import { taxLabelOf } from '@/tabs/model/orderTax';
import { type OrderPrintInput, orderPrintSnapshot } from '../model/documents/orderPrintSnapshot';
import type { OrderPrintSnapshot } from '../model/documents/printDocument';

type PrintedDraft = Pick<OrderPrintInput, 'tab' | 'items' | 'note' | 'isTest' | 'subtotal' | 'deliveryFee'>;

/** Freezes a draft for printing, under the restaurant's heading. Its subtotal is what is left after the discount. */
export function draftPrintSnapshot(
  { restaurant, staff }: { restaurant: Restaurant; staff: StaffMember },
  menu: MenuSnapshot,
  draft: PrintedDraft,
): OrderPrintSnapshot {
  return orderPrintSnapshot({
    ...draft,
    restaurantId: restaurant.id,
    restaurantName: restaurant.name,
    restaurantCallsign: restaurant.friendlyId,
    merchantAddress: restaurant.address,
    timezone: menu.restaurant.timezone,
    staffName: staff.fullName,
    taxLabel: taxLabelOf(menu.restaurant),
    configurableItems: configurableItemsOf(menu),
  });
}
