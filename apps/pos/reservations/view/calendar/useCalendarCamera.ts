import { useEffect, useMemo } from 'react';
import { useAnimatedReaction, useDerivedValue, useSharedValue } from 'react-native-reanimated';
import { scheduleOnRN, scheduleOnUI } from 'react-native-worklets';
import { addDays } from '@/lib/zonedTime';
import { useStableCallback } from '@/ui/useStableCallback';
import {
  type CalendarBounds,
  calendarCamera,
  calendarVisibleDay,
  verticalZoomOf,
  zoomedBounds,
} from '../../model/calendar/calendarCamera';
import { CALENDAR_HOUR, CALENDAR_WIDTH, DAYS } from '../../model/calendar/calendarMetrics';
import { openingMinute, type ReservationExperience } from '../../model/experience';

interface CameraOptions {
  date: string;
  cursorTime: string;
  experience?: ReservationExperience;
  bounds: CalendarBounds;
  onVisibleDate(date: string): void;
}

/** The camera lives on the UI thread. Its values are apart so that a pan lays nothing out again. */
export function useCalendarCamera({ date, cursorTime, experience, bounds, onVisibleDate }: CameraOptions) {
  const x = useSharedValue(0);
  const y = useSharedValue(0);
  const zoom = useSharedValue(1);
  const verticalZoom = useDerivedValue(() => verticalZoomOf(zoom.get()));
  const positionedPeriod = useSharedValue('');

  const period = experience && `${date}:${experience.id}:${experience.service_start}`;
  const startMinute = experience && openingMinute(experience, cursorTime);
  useEffect(() => {
    if (!period || startMinute === undefined || bounds.width === 0) return;
    const target = { period, startMinute };
    scheduleOnUI(() => {
      'worklet';
      const placed = calendarCamera(
        { x: x.get(), y: y.get(), period: positionedPeriod.get() },
        { ...target, ...zoomedBounds(bounds, zoom.get()), hourWidth: CALENDAR_HOUR * zoom.get() },
      );
      x.set(placed.x);
      y.set(placed.y);
      positionedPeriod.set(placed.period);
    });
  }, [period, startMinute, bounds, x, y, zoom, positionedPeriod]);

  const dates = useMemo(() => Array.from({ length: DAYS }, (_, day) => addDays(date, day)), [date]);
  const reportDate = useStableCallback(onVisibleDate);
  useAnimatedReaction(
    () => positionedPeriod.get() && dates[calendarVisibleDay(x.get(), CALENDAR_WIDTH * zoom.get(), DAYS)],
    (visible, previous) => {
      if (visible && visible !== previous) scheduleOnRN(reportDate, visible);
    },
  );

  return useMemo(() => ({ x, y, zoom, verticalZoom }), [x, y, zoom, verticalZoom]);
}

export type LiveCamera = ReturnType<typeof useCalendarCamera>;
