/*
 * Works out the texts and state flags of a ticket's card from a projected order. The flags build
 * on each other: ready items on an order not yet completed make it fading, and fading replaces the
 * type line with the undo hint and suppresses the urgent flag. Some marks come from `raw`, as the
 * projected order has no field for them.
 */
import { wholeNumber } from '@/lib/looseValues';
import { shortCustomerName } from '@/tabs/model/tabTitles';
import type { OrderType } from '@/tabs/model/tabTypes';
import { fulfillmentLabels, isScheduledDelivery } from './kitchenFilters';
import type { KitchenOrder } from './kitchenOrders';

export type TicketFace = ReturnType<typeof ticketFace>;

function unpaidBadge({ unpaid, fulfillment, raw }: KitchenOrder): string | null {
  // `unpaid` also requires `pay_later`, so a row that is merely not paid is let through here too.
  if (!unpaid && raw.payment_status !== 'not_paid') return null;
  const isAtTable =
    typeof raw.table_session_id === 'string' || (wholeNumber(raw.session_ticket_number) ?? 0) > 0;
  return fulfillment === 'dine_in' && isAtTable ? 'DINE IN (FSR)' : 'UNPAID';
}

/** What a ticket's card says, and which of its states it is in. */
export function ticketFace(order: KitchenOrder, urgent: boolean) {
  const { items, fulfillment, completed } = order;
  const isQuickTab = fulfillment === 'quick_tab';
  // Without the length check an order with no items would count as ready.
  const allReady = items.length > 0 && items.every(({ prepStatus }) => prepStatus === 'ready');
  const fading = !completed && allReady && order.completedAt !== '';
  const title = order.ticketTitle || `${isQuickTab ? 'Quick tab ' : ''}#${order.number}`;
  const customer = ['pickup', 'delivery'].includes(fulfillment) ? shortCustomerName(order.customerName) : '';
  // A type without a label shows its stored text.
  const typeLabel = fulfillmentLabels[fulfillment as OrderType] ?? fulfillment;
  const typeWords = [
    isScheduledDelivery(order) ? 'Scheduled delivery' : typeLabel,
    customer,
    urgent && 'Urgent',
  ];

  return {
    title,
    spokenTitle: customer ? `${title}, ${typeLabel}, ${customer}` : title,
    typeLine: fading ? 'Tap item to undo' : typeWords.filter(Boolean).join(' · '),
    unpaidBadge: unpaidBadge(order),
    isQuickTab,
    isFlagged: urgent && !fading,
    awaitingSave: order.raw.kds_pending === true,
    needsAcceptance: order.status === 'pending' || order.status === 'payment_confirmed',
    inProgress: !completed && !allReady && items.some(({ prepStatus }) => prepStatus !== 'pending'),
    isDone: completed || allReady,
    /** Every item is ready, but that can still be undone. */
    fading,
  };
}
