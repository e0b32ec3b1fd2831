import { useEffect, useState } from 'react';
import { loadTestMode, subscribeTestMode } from '@/app/backend/testModeStore';
import { createLatestRequest } from '@/lib/latestRequest';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { navigation } from '../data/navigation';

const RELOAD_MS = 30_000;

/** Whether the location is in test mode on this device; false until that is known. */
export function useTestMode(restaurantId: string): boolean {
  const [enabled, setEnabled] = useState(false);

  useEffect(() => {
    const latest = createLatestRequest();
    // A failed load leaves the flag as it was, until the next one.
    const load = () => void loadTestMode(restaurantId, latest.begin()).then(setEnabled, () => undefined);
    const timer = setInterval(() => isAppActive() && load(), RELOAD_MS);
    const subscriptions = [
      navigation.subscribe(load),
      onAppStateChange((active) => (active ? load() : latest.cancel())),
      subscribeTestMode((savedId, saved) => {
        if (savedId !== restaurantId) return;
        latest.cancel();
        setEnabled(saved);
      }),
    ];
    load();
    return () => {
      latest.cancel();
      clearInterval(timer);
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, [restaurantId]);

  return enabled;
}
