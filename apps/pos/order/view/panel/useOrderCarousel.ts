import { useEffect, useMemo, useState } from 'react';
import { useStore } from '@/lib/useStore';
import { pendingLinks } from '@/payments/data/links/pendingLinks';
import { useStableCallback } from '@/ui/useStableCallback';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { watchTabOccupancy } from '../../data/lease/tabOccupancy';
import { type CarouselView, carouselViewOf } from '../../data/orderCarousel';

const NO_TABS: ReadonlySet<string> = new Set();

/** The orders around the desk's current one, kept current while `enabled`. */
export function useOrderCarousel(desk: OrderDesk, enabled: boolean): CarouselView {
  const tab = useStore(desk.state, (state) => state.order.tab);
  const excludedIds = useStore(pendingLinks, ({ tabIds }) => tabIds);
  const data = useStore(desk.neighbours.carousel.data);

  // Only what decides the tab's carousel restarts the watch, not its amounts or its guests.
  const watchKey = JSON.stringify([
    tab?.id,
    tab?.registerDayId,
    tab?.fulfillmentType,
    tab?.displayName,
    excludedIds,
  ]);
  const watch = useStableCallback(() => desk.neighbours.carousel.watch(tab, excludedIds));
  useEffect(() => (enabled && watchKey ? watch() : undefined), [enabled, watchKey, watch]);

  return useMemo(() => carouselViewOf(data, tab), [data, tab]);
}

/** The tabs that other devices are editing. */
export function useTabOccupancy(restaurantId: string, enabled: boolean): ReadonlySet<string> {
  const [busyTabIds, setBusyTabIds] = useState(NO_TABS);
  useEffect(() => {
    if (!enabled) return;
    const stop = watchTabOccupancy(restaurantId, setBusyTabIds);
    return () => {
      stop();
      setBusyTabIds(NO_TABS);
    };
  }, [restaurantId, enabled]);
  return busyTabIds;
}
