import { useEffect, useMemo } from 'react';
import { useStore } from '@/lib/useStore';
import { onDataRefresh } from '@/session/data/dataRefresh';
import { useRefreshEffect } from '@/ui/screens/screenEffects';
import { createArrangeMode } from '../data/arrange/arrangeMode';
import { createItemAvailability } from '../data/itemAvailability';
import type { LiveMenu } from '../data/liveMenu';

export type MenuServices = ReturnType<typeof createMenuServices>;

function createMenuServices(menu: LiveMenu) {
  return { menu, availability: createItemAvailability(menu), arrange: createArrangeMode(menu) };
}

/** The till's menu, reloaded on request and with its items' availability kept live. */
export function useLiveMenu(menu: LiveMenu) {
  const services = useMemo(() => createMenuServices(menu), [menu]);
  const { availability, arrange } = services;
  const { snapshot, error } = useStore(menu.state);

  useEffect(() => menu.start(), [menu]);
  useEffect(() => void arrange.load(), [arrange]);
  useEffect(
    () =>
      onDataRefresh(menu.restaurantId, 'menu', () => {
        if (arrange.state.get().arrangement) throw new Error('Finish arranging before refreshing the menu.');
        return menu.refresh();
      }),
    [menu, arrange],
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
