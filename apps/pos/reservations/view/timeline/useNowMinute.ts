import { createContext, useContext } from 'react';
import { useTickingNow } from '@/ui/useTickingNow';
import { restaurantClock, startMinute } from '../../model/reservationTime';
import type { TimelineItem } from '../../model/timeline/timelineItems';
import { SLOT_MINUTES } from '../../model/timeline/timelineMetrics';

const REFRESH_MS = 15_000;

/** The restaurant's present, counted like a booking's start. */
export const useNowMinute = (timezone: string): number =>
  restaurantClock(useTickingNow(REFRESH_MS), timezone).minute;

export const NowMinuteContext = createContext(0);

/** How far the present is through a slot, or null when it lies outside. */
export function useNowFraction(item: TimelineItem): number | null {
  const nowMinute = useContext(NowMinuteContext);
  const fraction = item.kind === 'hour' ? (nowMinute - startMinute(item)) / SLOT_MINUTES : -1;
  return fraction >= 0 && fraction < 1 ? fraction : null;
}
