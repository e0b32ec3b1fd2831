import { useEffect, useMemo } from 'react';
import { useStore } from '@/lib/useStore';
import { onDataRefresh } from '@/session/data/dataRefresh';
import { useRefreshEffect } from '@/ui/screens/screenEffects';
import { createArrangeMode } from '../data/arrange/arrangeMode';
import { createItemAvailability } from '../data/itemAvailability';
import { createLiveMenu } from '../data/liveMenu';

export type MenuServices = ReturnType<typeof createMenuServices>;

function createMenuServices(restaurantId: string) {
  const menu = createLiveMenu(restaurantId);
  return { menu, availability: createItemAvailability(menu), arrange: createArrangeMode(menu) };
}

/** The restaurant's menu, reloaded on request and with its items' availability kept live. */
export function useLiveMenu(restaurantId: string) {
  const services = useMemo(() => createMenuServices(restaurantId), [restaurantId]);
  const { menu, availability, arrange } = services;
  const { snapshot, error } = useStore(menu.state);

  useEffect(() => menu.start(), [menu]);
  useEffect(() => void arrange.load(), [arrange]);
  useEffect(
    () =>
      onDataRefresh(restaurantId, 'menu', () => {
        if (arrange.state.get().arrangement) throw new Error('Finish arranging before refreshing the menu.');
        return menu.refresh();
      }),
    [restaurantId, menu, arrange],
  );

  const itemIds = useMemo(
    () =>
      snapshot?.items
        .map(({ id }) => id)
        .sort()
        .join(),
    [snapshot],
  );
  useRefreshEffect(() => {
    if (itemIds) return availability.watch(itemIds.split(','));
  }, [availability, itemIds]);

  return { services, snapshot, error };
}
