import { useEffect, useMemo } from 'react';
import { useStore } from '@/lib/useStore';
import { useTroubleNotice } from '@/ui/notices/useTroubleNotice';
import { useRefreshEffect } from '@/ui/screens/screenEffects';
import { createLiveKitchen } from '../data/feed/liveKitchen';

/** The restaurant's live kitchen feed, read only while its screen is on view. */
export function useKitchenOrders(restaurantId: string) {
  const kitchen = useMemo(() => createLiveKitchen(restaurantId), [restaurantId]);
  useEffect(() => kitchen.start(), [kitchen]);
  useRefreshEffect(() => {
    kitchen.setActive(true);
    return () => kitchen.setActive(false);
  }, [kitchen]);

  const { feed, error, connectionReady } = useStore(kitchen.state);
  // Orders may be missing. Without it, the screen would say that all is done.
  useTroubleNotice('Kitchen unavailable', error);

  return { feed, connectionReady, act: kitchen.act, ensureDetails: kitchen.ensureDetails };
}
