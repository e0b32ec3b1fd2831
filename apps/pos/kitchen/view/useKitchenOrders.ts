import { useEffect, useMemo } from 'react';
import { problemSentence } from '@/lib/posErrorMessages';
import { useStore } from '@/lib/useStore';
import { showNotices } from '@/ui/notices/showNotices';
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

  const { feed, error, actionError, connectionReady } = useStore(kitchen.state);
  useErrorToast(error, 'Kitchen unavailable', true);
  useEffect(() => {
    if (!actionError) return;
    const message = `${problemSentence(actionError, 'The change was not saved.')} Check the ticket status before trying again.`;
    showNotices([{ kind: 'error', size: 'large', title: 'Kitchen status not confirmed', message }]);
  }, [actionError]);

  return { feed, connectionReady, act: kitchen.act, ensureDetails: kitchen.ensureDetails };
}
