import { formatInstant } from '@/lib/zonedTime';
import { shortCustomerName } from '@/tabs/model/tabTitles';
import type { OrderPrintSnapshot } from './printDocument';
import type { PrintedPayment } from './printedPayment';

const TWELVE_HOUR = { hourCycle: 'h12', minute: '2-digit' } as const;

/** "7:05 PM" */
export function timeLabel(instant: string, timeZone?: string): string {
  return formatInstant(instant, { ...TWELVE_HOUR, hour: 'numeric', timeZone }, 'en-US');
}

/** "7:05 PM" or, for an order placed on an earlier day, "Sat 19 Dec 7:05 PM": it must not be cooked tonight. */
export function scheduledLabel(scheduledFor: string, placedAt: string, timeZone?: string): string {
  const dayOf = (instant: string) =>
    formatInstant(instant, { weekday: 'short', day: 'numeric', month: 'short', timeZone }, 'en-GB');
  const day = dayOf(scheduledFor).replace(',', '');
  const time = timeLabel(scheduledFor, timeZone);
  return dayOf(placedAt) === dayOf(scheduledFor) ? time : `${day} ${time}`;
}

/** "17/12/26 07:05:09 PM" */
export function dateLabel(instant: string, timeZone?: string): string {
  const date = { day: '2-digit', month: '2-digit', year: '2-digit' } as const;
  return formatInstant(
    instant,
    { ...date, ...TWELVE_HOUR, hour: '2-digit', second: '2-digit', timeZone },
    'en-GB',
  )
    .replace(',', '')
    .toUpperCase();
}

export function statusWord(order: OrderPrintSnapshot, payment: PrintedPayment): string {
  if (payment.paymentStatus === 'unpaid') return 'NOT PAID';
  if (payment.paymentStatus === 'refunded') return 'REFUNDED';
  return !order.isOnlineOrder && payment.paymentMethod.trim().toLowerCase() === 'cash' ? 'CASH' : 'PAID';
}

export function collectionNote(order: OrderPrintSnapshot, payment: PrintedPayment): string {
  if (!order.isOnlineOrder || payment.paymentStatus !== 'unpaid') return '';
  if (order.fulfillment === 'DELIVERY') return 'Pay on delivery';
  return order.fulfillment === 'PICKUP' ? 'Pay on collection' : '';
}

function ticketNumber({ tabNumber, tabLabel }: OrderPrintSnapshot): string {
  return String(tabNumber ?? /^(?:Tab\s+)?(\d+)$/i.exec(tabLabel)?.[1] ?? '');
}

export function ticketTitle(order: OrderPrintSnapshot): string {
  const number = ticketNumber(order);
  const title = order.ticketTitle || (number ? `${order.fulfillment} #${number}` : order.fulfillment);
  const hasCustomer = order.fulfillment === 'PICKUP' || order.fulfillment === 'DELIVERY';
  const customer = hasCustomer ? shortCustomerName(order.delivery?.name) : '';
  return customer ? `${title} · ${customer}` : title;
}

/**
 * The tab's label, where it says more than the title and the order number do. A title of the backend's own names the table
 * at which the party sits by then.
 */
export function secondLabel(order: OrderPrintSnapshot, payment: PrintedPayment): string {
  if (order.ticketTitle) return '';
  const number = ticketNumber(order);
  return [`Tab ${number}`, number, payment.orderNumber].includes(order.tabLabel) ? '' : order.tabLabel;
}

export function addressParts(address: string): string[] {
  return address.split(/\r?\n|,\s*/).filter(Boolean);
}
