import { useEffect, useMemo, useState } from 'react';
import { backendNow } from '@/lib/backendTime';
import { kitchenDayFilter } from '@/tabs/model/businessDay';
import type { KitchenFeed } from '@/tabs/model/kitchenFeed';
import { useRefreshEffect } from '@/ui/screens/screenEffects';
import { createKitchenOrderProjector, type KitchenOrder } from '../model/kitchenOrders';
import { nextCompletionAt, ticketsOnDisplay } from '../model/ticketSelection';

const MINUTE_MS = 60_000;
/** A timer is set this much late, so that its moment has surely passed when it fires. */
const SLACK_MS = 25;
const LONGEST_TIMER_MS = 2 ** 31 - 1;

/** The tickets of the current business day, in order. They complete, and the day ends, without news from anywhere. */
export function useDayTickets(feed: KitchenFeed | null): KitchenOrder[] {
  const [project] = useState(createKitchenOrderProjector);
  const [now, setNow] = useState(backendNow);

  useRefreshEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    (function tick() {
      setNow(backendNow());
      timer = setTimeout(tick, MINUTE_MS - (backendNow() % MINUTE_MS) + SLACK_MS);
    })();
    return () => clearTimeout(timer);
  }, []);

  const restaurant = feed?.restaurant;
  const isOfToday = useMemo(
    () => kitchenDayFilter(restaurant?.operating_hours, restaurant?.timezone, now),
    [restaurant, now],
  );
  const tickets = useMemo(() => {
    const all = feed ? project(feed, Math.max(now, backendNow())) : [];
    return ticketsOnDisplay(all, isOfToday, now);
  }, [feed, now, project, isOfToday]);

  useEffect(() => {
    const waitMs = Math.max(0, nextCompletionAt(tickets) - backendNow()) + SLACK_MS;
    if (!Number.isFinite(waitMs)) return;
    const timer = setTimeout(() => setNow(backendNow()), Math.min(waitMs, LONGEST_TIMER_MS));
    return () => clearTimeout(timer);
  }, [tickets]);

  return tickets;
}
