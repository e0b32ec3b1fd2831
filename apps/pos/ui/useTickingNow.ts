import { useEffect, useState } from 'react';
import { backendNow } from '@/lib/backendTime';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { useRefreshEffect } from './screens/screenEffects';

/** The backend's time in milliseconds, renewed at each interval while the screen is shown and the app is in front. */
export function useTickingNow(intervalMs: number, enabled = true): number {
  const [isInFront, setIsInFront] = useState(isAppActive);
  const [now, setNow] = useState(backendNow);

  useEffect(() => onAppStateChange(setIsInFront), []);
  useRefreshEffect(() => {
    if (!enabled || !isInFront) return;
    const tick = () => setNow(backendNow());
    tick();
    const ticking = setInterval(tick, intervalMs);
    return () => clearInterval(ticking);
  }, [enabled, isInFront, intervalMs]);
  return now;
}
