import { type LooseRecord, object, text, wholeNumber } from '@/lib/looseValues';
import type { DeliveryDetails } from '@/tabs/model/tabTypes';
import { fulfillmentWords } from './fulfillmentWords';
import { type FeedLookups, integer, isOfTill, onlineOrderItems } from './onlineOrderItems';
import { onlineOrderPayment } from './onlineOrderPayment';
import { checkoutDocument, orderDocument } from './orderDocuments';
import type { DocumentKind, OrderPrintSnapshot, PrintDocument } from './printDocument';

export type OnlineDocumentOptions = {
  kind: DocumentKind;
  /** The payment to print; empty for whichever settled the order. */
  transactionId: string;
  staffName?: string;
  merchantAddress?: string;
  logoUrl?: string;
  mayBeSecondTicket?: boolean;
};

/** Both documents of an online order share this key, so they are stored as one batch and claimed once. */
export const onlineDedupKey = (orderId: string) => `online:${orderId}`;

function customerOf(row: LooseRecord): DeliveryDetails {
  const customer = object(row.customer_snapshot);
  const { instructions, address_line_1, address_line_2, city, postal_code } = object(
    row.fulfillment_snapshot,
  );
  const address = [address_line_1, address_line_2, city, postal_code].map(text).filter(Boolean);
  return {
    name: text(customer.full_name) || (row.fulfillment_type === 'pickup' ? '' : 'Guest'),
    phone: text(customer.phone_e164),
    address: row.fulfillment_type === 'delivery' ? address.join('\n') : '',
    instructions: text(instructions),
  };
}

/** What is printed of an order that the backend has, wherever it was placed. */
export function storedOrderSnapshot(
  row: LooseRecord,
  feed: FeedLookups,
  options?: Partial<OnlineDocumentOptions>,
): OrderPrintSnapshot {
  const fulfillment = object(row.fulfillment_snapshot);
  const type = text(row.fulfillment_type);
  return {
    restaurantId: text(row.restaurant_id),
    restaurantName: feed.restaurant?.name ?? '',
    restaurantCallsign: feed.restaurant?.friendly_id,
    merchantAddress: options?.merchantAddress,
    logoUrl: options?.logoUrl,
    timezone: feed.restaurant?.timezone ?? 'UTC',
    isOnlineOrder: row.order_source === 'storefront' && !text(row.pos_tab_id),
    ticketTitle: text(fulfillment.ticket_title) || undefined,
    tabId: '',
    tabNumber: wholeNumber(row.session_ticket_number) ?? wholeNumber(fulfillment.tab_number) ?? undefined,
    tabLabel: text(row.order_number),
    fulfillment: type === 'to_go' || type === 'dine_in' ? fulfillmentWords[type] : type.toUpperCase(),
    delivery: customerOf(row),
    staffName: text(options?.staffName).trim(),
    note: text(fulfillment.note),
    isTest: row.is_test === true,
    scheduledFor: text(row.scheduled_for) || null,
    utensils: row.request_utensils === true,
    placedAt: text(row.placed_at),
    currency: text(row.currency),
    subtotal: integer(row.food_subtotal_amount),
    deliveryFee: integer(row.delivery_fee_amount),
    taxLabel: text(row.tax_abbreviation) || 'Tax',
    items: onlineOrderItems(row, feed),
    mayBeSecondTicket: options?.mayBeSecondTicket,
  };
}

/** The document of an order that lives in the backend. */
export function onlineOrderDocument(row: LooseRecord, feed: FeedLookups, options: OnlineDocumentOptions) {
  const order = storedOrderSnapshot(row, feed, options);
  const payment = onlineOrderPayment(row, order.staffName, options.transactionId);
  return checkoutDocument(options.kind, order, payment);
}

/**
 * The same for an automatic print, which has to be claimed first. What another till has sent off is no online order: its
 * ticket has the key that it would have had there.
 */
export function automaticOnlineDocument(
  row: LooseRecord,
  feed: FeedLookups,
  kind: DocumentKind = 'kitchen',
): PrintDocument {
  const order = storedOrderSnapshot(row, feed);
  const payment = onlineOrderPayment(row, order.staffName);
  return {
    ...orderDocument(kind, order, payment),
    ...(!isOfTill(row) && { dedupKey: onlineDedupKey(payment.orderId) }),
    onlineOrderId: payment.orderId,
    onlineIsTest: order.isTest,
  };
}
