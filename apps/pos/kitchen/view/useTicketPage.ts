import { useMemo, useState } from 'react';
import type { KitchenOrder } from '../model/kitchenOrders';
import { pageSizeFor } from '../model/ticketGrid';
import type { TicketSelection } from '../model/ticketSelection';

export type TicketPage = ReturnType<typeof useTicketPage>;

/** The first so many of the shown tickets. Another selection, or number of columns, starts again at one page. */
export function useTicketPage(
  shown: KitchenOrder[],
  { completed, filter, itemKey }: TicketSelection,
  columns: number,
) {
  const key = [columns, completed, filter, itemKey ?? 'all'].join(':');
  const pageSize = pageSizeFor(columns);
  const [extended, setExtended] = useState({ key: '', count: 0 });
  const count = extended.key === key ? extended.count : pageSize;

  return useMemo(() => {
    const tickets = shown.slice(0, count);
    // The order of cooking matters, so no card is drawn ahead of one whose details are still on their way.
    const firstSummary = tickets.findIndex(({ raw }) => raw.kds_summary);
    const isWaiting = firstSummary >= 0;
    return {
      key,
      tickets,
      drawable: isWaiting ? tickets.slice(0, firstSummary) : tickets,
      isWaiting,
      hasMore: !isWaiting && count < shown.length,
      extend: () => setExtended({ key, count: Math.min(shown.length, count + pageSize) }),
    };
  }, [shown, count, key, pageSize]);
}
