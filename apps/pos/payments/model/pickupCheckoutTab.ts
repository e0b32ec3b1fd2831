import { type LooseRecord, text } from '@/lib/looseValues';
import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import type { Tab } from '@/tabs/model/tab';

/** An order placed online has no tab, so one is made up for the charge screen to show. */
export function pickupCheckoutTab(order: LooseRecord, snapshot: OrderPrintSnapshot, registerId: string): Tab {
  const tabNumber = Number(order.daily_order_number) || 0;
  // A delivery that is paid at the door is collected the same way, and its bill must show its fee.
  const isDelivery = order.fulfillment_type === 'delivery';
  return {
    id: '',
    registerId,
    tabNumber,
    displayName: `${isDelivery ? 'Delivery' : 'Pickup'} #${tabNumber || text(order.order_number)}`,
    guestCount: 0,
    status: 'open',
    currency: snapshot.currency,
    subtotalAmount: snapshot.subtotal,
    discountAmount: Number(order.discount_amount ?? 0),
    taxAmount: Number(order.tax_amount ?? 0),
    serviceChargeAmount: Number(order.restaurant_service_fee_amount ?? 0),
    totalAmount: Number(order.customer_total_amount),
    ticketCount: 1,
    fulfillmentType: isDelivery ? 'delivery' : 'pickup',
    deliveryDetails: snapshot.delivery ?? null,
    savedFulfillmentDetails: null,
    fireScheduledAt: null,
    fireCourse: null,
    openedByStaffId: '',
    openedByStaffName: '',
    openedAt: text(order.placed_at),
    updatedAt: text(order.updated_at),
  };
}
