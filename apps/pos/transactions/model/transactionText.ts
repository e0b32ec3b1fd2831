import { sumBy } from '@/lib/collections';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { epochDay, formatInstant } from '@/lib/zonedTime';
import { shortCustomerName } from '@/tabs/model/tabTitles';
import { filterDateString } from './list/filterDates';
import type { PaidBy, PosTransactionOrder } from './transaction';

export const NO_VALUE = '—';

/** An answer may lack an amount that it should have. */
export function amountText(
  amount: number,
  { currency, locale }: { currency: string; locale: string },
): string {
  return Number.isFinite(amount) ? formatMinorCurrency(amount, currency, locale) : NO_VALUE;
}

/** "external_card" becomes "External Card". */
export const titleCase = (id: string | undefined): string =>
  (id ?? '').replace(/_/g, ' ').replace(/\b\w/g, (initial) => initial.toUpperCase());

/** "partially_refunded" becomes "Partially refunded". */
export function sentenceCase(id: string): string {
  const title = titleCase(id);
  return title.slice(0, 1) + title.slice(1).toLowerCase();
}

/** "web-AB12" becomes "WEB-ab12". */
export function formatOrderNumber(orderNumber: string): string {
  const dash = orderNumber.indexOf('-');
  if (dash < 0) return orderNumber;
  return orderNumber.slice(0, dash).toUpperCase() + orderNumber.slice(dash).toLowerCase();
}

export function paymentMethodName({ card, provider, paymentMethod }: PaidBy): string {
  if (card) return titleCase(card.brand);
  return provider === 'external_card' ? 'Card (external)' : titleCase(paymentMethod || provider);
}

export const dailyNumberText = (order: PosTransactionOrder): string =>
  `#${order.dailyOrderNumber ?? NO_VALUE}`;

/** "Pickup · Ada L", or with its number "Pickup #4 · Ada L". */
export function orderTitle(order: PosTransactionOrder, { numbered = false } = {}): string {
  const { orderType, customerName } = order;
  const type = orderType === 'to_go' ? 'Takeaway' : titleCase(orderType);
  const isNamed = ['pickup', 'delivery'].includes(orderType) && customerName?.trim() !== 'Guest customer';
  return [numbered ? `${type} ${dailyNumberText(order)}` : type, isNamed && shortCustomerName(customerName)]
    .filter(Boolean)
    .join(' · ');
}

export function relativeTime(instant: string, now: number): string {
  const then = new Date(instant);
  const minutes = Math.floor((now - then.getTime()) / 60_000);
  if (Number.isNaN(minutes)) return NO_VALUE;
  if (minutes < 1) return 'Just now';
  if (minutes < 60) return `${minutes}m ago`;
  const days = epochDay(filterDateString(new Date(now))) - epochDay(filterDateString(then));
  if (days === 1) return 'Yesterday';
  return days > 1 ? `${days}d ago` : `${Math.floor(minutes / 60)}h ago`;
}

/** "3 items · 5m ago", and for a delivery its address. */
export function orderSubtitle(order: PosTransactionOrder, now: number): string {
  const count = sumBy(order.items, ({ quantity }) => quantity);
  const address = order.orderType === 'delivery' && order.deliveryAddress?.replace(/\s+/g, ' ').trim();
  return [`${count} ${count === 1 ? 'item' : 'items'}`, relativeTime(order.placedAt, now), address]
    .filter(Boolean)
    .join(' · ');
}

/** In the device's time zone. Columns pad the day, so that their dates line up. */
export function dateTimeText(
  instant: string,
  locale: string,
  day: 'numeric' | '2-digit' = 'numeric',
): string {
  const fields = { day, month: 'short', year: 'numeric', hour: '2-digit', minute: '2-digit' } as const;
  return formatInstant(instant, fields, locale) || NO_VALUE;
}
