import { backendNow } from '@/lib/backendTime';
import { compareAlphabetical } from '@/lib/collections';
import { type OrderType, tabTypeLabels } from '@/tabs/model/tabTypes';
import type { KitchenOrder } from './kitchenOrders';

export type KitchenFilter = 'all' | 'unpaid' | 'urgent' | OrderType;

const { quick_tab, ...otherLabels } = tabTypeLabels;

/** The key order is the order of the kitchen's type filters. */
export const fulfillmentLabels: Record<OrderType, string> = { quick_tab, ...otherLabels };

export function isUrgent(order: KitchenOrder): boolean {
  return !order.completed && order.items.some((item) => item.urgent);
}

export function isScheduledDelivery(order: KitchenOrder): boolean {
  return order.fulfillment === 'delivery' && Number.isFinite(Date.parse(order.scheduledFor));
}

export function matchesFilter(order: KitchenOrder, filter: KitchenFilter): boolean {
  if (filter === 'all') return true;
  if (filter === 'unpaid') return order.unpaid;
  return filter === 'urgent' ? isUrgent(order) : order.fulfillment === filter;
}

export type AllDayCount = { key: string; title: string; quantity: number };

/** What guests have ordered for later than this is made on another day. */
const ALL_DAY_MS = 12 * 3_600_000;

/** How many of each dish are still to be made today, the most first. */
export function allDay(orders: readonly KitchenOrder[], now = backendNow()): AllDayCount[] {
  const counts = new Map<string, AllDayCount>();
  const items = orders.flatMap(({ completed, scheduledFor, items }) =>
    completed || Date.parse(scheduledFor) - now > ALL_DAY_MS ? [] : items,
  );
  for (const { key, title, quantity, prepStatus } of items) {
    if (prepStatus === 'ready') continue;
    const count = counts.get(key) ?? { key, title, quantity: 0 };
    count.quantity += quantity;
    counts.set(key, count);
  }
  return [...counts.values()].sort(
    (a, b) => b.quantity - a.quantity || compareAlphabetical(a.title, b.title),
  );
}
