import { createContext, useContext, useEffect, useState, useSyncExternalStore } from 'react';
import { wallClock } from '@/lib/zonedTime';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { useScreenVisible } from '@/ui/screens/screenVisibility';
import { startMinute } from '../../model/reservationTime';
import type { TimelineItem } from '../../model/timeline/timelineItems';
import { SLOT_MINUTES } from '../../model/timeline/timelineMetrics';

const REFRESH_MS = 15_000;

/** The restaurant's present, counted like a booking's start. It stands still while nobody can see it. */
export function useNowMinute(timezone: string): number {
  const [now, setNow] = useState(Date.now);
  const inForeground = useSyncExternalStore(onAppStateChange, isAppActive);
  const isShown = useScreenVisible() && inForeground;

  useEffect(() => {
    if (!isShown) return;
    setNow(Date.now());
    const refresh = setInterval(() => setNow(Date.now()), REFRESH_MS);
    return () => clearInterval(refresh);
  }, [isShown]);

  const wall = wallClock(now, timezone);
  return startMinute(wall) + wall.second / 60;
}

export const NowMinuteContext = createContext(0);

/** How far the present is through a slot, or null when it lies outside. */
export function useNowFraction(item: TimelineItem): number | null {
  const nowMinute = useContext(NowMinuteContext);
  const fraction = item.kind === 'hour' ? (nowMinute - startMinute(item)) / SLOT_MINUTES : -1;
  return fraction >= 0 && fraction < 1 ? fraction : null;
}
