import { useEffect, useState } from 'react';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { useRefreshEffect } from './screens/screenEffects';

/** The time in milliseconds, renewed at each interval while the screen is shown and the app is in front. */
export function useTickingNow(intervalMs: number, enabled = true): number {
  const [isInFront, setIsInFront] = useState(isAppActive);
  const [now, setNow] = useState(Date.now);

  useEffect(() => onAppStateChange(setIsInFront), []);
  useRefreshEffect(() => {
    if (!enabled || !isInFront) return;
    const tick = () => setNow(Date.now());
    tick();
    const ticking = setInterval(tick, intervalMs);
    return () => clearInterval(ticking);
  }, [enabled, isInFront, intervalMs]);
  return now;
}
