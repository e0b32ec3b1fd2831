import { useEffect, useMemo } from 'react';
import { useStore } from '@/lib/useStore';
import { showNotices, withdraw } from '@/ui/notices/showNotices';
import { useRefreshEffect, useVisibleEffect } from '@/ui/screens/screenEffects';
import { createLiveKitchen } from '../data/feed/liveKitchen';

const UNAVAILABLE = 'Kitchen unavailable';

/** The restaurant's live kitchen feed, read only while its screen is on view. */
export function useKitchenOrders(restaurantId: string) {
  const kitchen = useMemo(() => createLiveKitchen(restaurantId), [restaurantId]);
  useEffect(() => kitchen.start(), [kitchen]);
  useRefreshEffect(() => {
    kitchen.setActive(true);
    return () => kitchen.setActive(false);
  }, [kitchen]);

  const { feed, error, connectionReady } = useStore(kitchen.state);
  // For as long as orders may be missing: without it, the screen would say that all is done.
  useVisibleEffect(() => {
    const takeBack = () => withdraw(UNAVAILABLE);
    if (error) showNotices([{ kind: 'error', lasting: true, title: UNAVAILABLE, message: error }]);
    else takeBack();
    return takeBack;
  }, [error]);

  return { feed, connectionReady, act: kitchen.act, ensureDetails: kitchen.ensureDetails };
}
