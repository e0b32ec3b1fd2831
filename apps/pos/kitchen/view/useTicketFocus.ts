import { useLayoutEffect, useMemo, useState } from 'react';
import type { KitchenOrder } from '../model/kitchenOrders';

/** The tickets that focus mode pages through, and the place of the one in focus. */
export type TicketFocus = { tickets: KitchenOrder[]; index: number };

/** A ticket stays in focus when it no longer matches the selection, until it leaves the day's tickets. */
export function useTicketFocus(dayTickets: KitchenOrder[], shown: KitchenOrder[]) {
  const [focusedId, setFocusedId] = useState<string | null>(null);

  const focus = useMemo((): TicketFocus | null => {
    const ticket = dayTickets.find(({ id }) => id === focusedId);
    if (!ticket) return null;
    const tickets = shown.includes(ticket) ? shown : [...shown, ticket];
    return { tickets, index: tickets.indexOf(ticket) };
  }, [dayTickets, shown, focusedId]);

  const hasVanished = focusedId !== null && !focus;
  useLayoutEffect(() => {
    if (hasVanished) setFocusedId(null);
  }, [hasVanished]);
  return [focus, setFocusedId] as const;
}
