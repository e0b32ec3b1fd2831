import { useEffect, useMemo } from 'react';
import { useStore } from '@/lib/useStore';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { useRefreshEffect } from '@/ui/screens/screenEffects';
import { createLiveKitchen } from '../data/feed/liveKitchen';

/** The restaurant's live kitchen feed, read only while its screen is on view. Its failures are shown as notices. */
export function useKitchenOrders(restaurantId: string) {
  const kitchen = useMemo(() => createLiveKitchen(restaurantId), [restaurantId]);
  useEffect(() => kitchen.start(), [kitchen]);
  useRefreshEffect(() => {
    kitchen.setActive(true);
    return () => kitchen.setActive(false);
  }, [kitchen]);

  const { feed, error, connectionReady } = useStore(kitchen.state);
  useErrorToast(error, 'Kitchen unavailable', true);

  return { feed, connectionReady, act: kitchen.act, ensureDetails: kitchen.ensureDetails };
}
