/*
 * Hands a screen the weather days of one restaurant from a given date, kept current by a watch
 * that starts anew when either of the two changes.
 */
import { useState } from 'react';
import { reuseJsonSnapshot } from '@/lib/json';
import { useRefreshEffect } from '@/ui/screens/screenEffects';
import { watchWeather } from '../../data/weatherWatch';
import type { WeatherDay } from '../../model/weather';

const NO_DAYS: WeatherDay[] = [];

/** While the screen is hidden, the days already shown stay. */
export function useReservationWeather(restaurant: string, from: string): WeatherDay[] {
  const [shown, setShown] = useState({ restaurant: '', days: NO_DAYS });

  useRefreshEffect(() => {
    if (!restaurant || !from) return;
    return watchWeather(restaurant, from, (days) =>
      setShown((before) => reuseJsonSnapshot(before, { restaurant, days })),
    );
  }, [restaurant, from]);

  // After a switch of restaurant, the state holds the former one's days until the new watch
  // reports. The restaurant stored with them keeps them from being shown.
  return shown.restaurant === restaurant ? shown.days : NO_DAYS;
}
