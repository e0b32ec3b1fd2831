import { compareText } from '@/lib/collections';
import { LAST_ORDERS_MS } from '@/tabs/model/businessDay';
import { type KitchenFilter, matchesFilter } from './kitchenFilters';
import type { KitchenOrder } from './kitchenOrders';

/** What staff have chosen to look at. Showing the drafts leaves the rest as it was, for their return. */
export type TicketSelection = {
  drafts: boolean;
  completed: boolean;
  filter: KitchenFilter;
  /** The key of an all-day item. */
  itemKey: string | null;
};

export const ALL_OPEN_TICKETS: TicketSelection = {
  drafts: false,
  completed: false,
  filter: 'all',
  itemKey: null,
};

export function selectView({ filter }: TicketSelection, completed: boolean): TicketSelection {
  // Nothing that is completed is urgent.
  return { ...ALL_OPEN_TICKETS, completed, filter: completed && filter === 'urgent' ? 'all' : filter };
}

export function selectFilter({ completed }: TicketSelection, filter: KitchenFilter): TicketSelection {
  return { ...ALL_OPEN_TICKETS, completed, filter };
}

export function toggleItem({ itemKey }: TicketSelection, key: string): TicketSelection {
  return { ...ALL_OPEN_TICKETS, itemKey: key === itemKey ? null : key };
}

/** Money is owed whether or not the food has gone out, so "unpaid" spans both views. */
export function ticketsUnder(
  tickets: KitchenOrder[],
  completed: boolean,
  filter: KitchenFilter,
): KitchenOrder[] {
  return tickets.filter(
    (ticket) => (filter === 'unpaid' || ticket.completed === completed) && matchesFilter(ticket, filter),
  );
}

function lastCompletedFirst(a: KitchenOrder, b: KitchenOrder): number {
  return (Date.parse(b.completedAt) || 0) - (Date.parse(a.completedAt) || 0) || compareText(a.id, b.id);
}

export function selectedTickets(tickets: KitchenOrder[], { completed, filter, itemKey }: TicketSelection) {
  const selected = ticketsUnder(tickets, completed, filter).filter(
    ({ items }) => itemKey === null || items.some(({ key }) => key === itemKey),
  );
  return completed ? selected.sort(lastCompletedFirst) : selected;
}

/** When the next ticket's time for undoing runs out; infinite when none is counting. */
export function nextCompletionAt(tickets: KitchenOrder[]): number {
  const fading = tickets.filter(
    ({ completed, completedAt, raw }) => completedAt && !completed && raw.kds_pending !== true,
  );
  return Math.min(...fading.map(({ completedAt }) => Date.parse(completedAt)).filter(Number.isFinite));
}

/**
 * The tickets of the current business day and those of the last hours that are still to be made. What is still to be paid
 * stays too, for a counter order can be collected nowhere else, but nobody cooks last night's dishes any more.
 */
export function ticketsOnDisplay(
  tickets: KitchenOrder[],
  isOfToday: (time: string) => boolean,
  now: number,
): KitchenOrder[] {
  return tickets.flatMap((ticket) => {
    const { scheduledFor, placedAt, completed, unpaid } = ticket;
    const time = scheduledFor || placedAt;
    if (isOfToday(time) || (!completed && now - Date.parse(time) < LAST_ORDERS_MS)) return [ticket];
    return unpaid ? [{ ...ticket, completed: true }] : [];
  });
}
