import { useEffect, useState } from 'react';
import { watchWeather } from '../../data/weatherWatch';
import type { WeatherDay } from '../../model/weather';

const NO_DAYS: WeatherDay[] = [];

/** While it is not active, the days already shown stay. */
export function useReservationWeather(restaurant: string, from: string, active: boolean): WeatherDay[] {
  const [shown, setShown] = useState({ restaurant: '', days: NO_DAYS });

  useEffect(() => {
    if (!restaurant || !from || !active) return;
    return watchWeather(restaurant, from, (days) => setShown({ restaurant, days }));
  }, [restaurant, from, active]);

  return shown.restaurant === restaurant ? shown.days : NO_DAYS;
}
