import { useEffect, useState } from 'react';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { useScreenVisible } from './screens/screenVisibility';

/** The time in milliseconds, renewed at each interval while the screen is shown and the app is in front. */
export function useTickingNow(intervalMs: number, enabled = true): number {
  const visible = useScreenVisible();
  const [isInFront, setIsInFront] = useState(isAppActive);
  const [now, setNow] = useState(Date.now);

  useEffect(() => onAppStateChange(setIsInFront), []);
  useEffect(() => {
    if (!enabled || !visible || !isInFront) return;
    const tick = () => setNow(Date.now());
    tick();
    const ticking = setInterval(tick, intervalMs);
    return () => clearInterval(ticking);
  }, [enabled, visible, isInFront, intervalMs]);
  return now;
}
