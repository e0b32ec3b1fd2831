import { useEffect, useMemo } from 'react';
import { onDataRefresh } from '@/app/session/data/dataRefresh';
import { useStore } from '@/lib/useStore';
import { useScreenRefreshActive } from '@/ui/screens/screenVisibility';
import { createItemAvailability } from '../data/itemAvailability';
import { createLiveMenu } from '../data/liveMenu';

/** The restaurant's menu, reloaded on request and with its items' availability kept live. */
export function useLiveMenu(restaurantId: string) {
  const menu = useMemo(() => createLiveMenu(restaurantId), [restaurantId]);
  const availability = useMemo(() => createItemAvailability(menu), [menu]);
  const { snapshot, error } = useStore(menu.state);
  const isActive = useScreenRefreshActive();

  useEffect(() => menu.start(), [menu]);
  useEffect(() => onDataRefresh(restaurantId, 'menu', menu.refresh), [restaurantId, menu]);

  const itemIds = useMemo(
    () =>
      snapshot?.items
        .map(({ id }) => id)
        .sort()
        .join(),
    [snapshot],
  );
  useEffect(() => {
    if (isActive && itemIds) return availability.watch(itemIds.split(','));
  }, [availability, isActive, itemIds]);

  return { menu, availability, snapshot, error };
}
