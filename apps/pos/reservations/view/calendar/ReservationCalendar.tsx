import { memo, useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';
import { TrackedCanvas } from '@/floor/view/drawing/TrackedCanvas';
import { layout } from '@/ui/layout';
import { useTheme } from '@/ui/theme/useTheme';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { calendarHits } from '../../model/calendar/calendarHits';
import { LEFT, TOP, WEEK_WIDTH } from '../../model/calendar/calendarMetrics';
import { calendarWeek, closedStretches } from '../../model/calendar/calendarWeek';
import { BookingCards } from './BookingCards';
import { HourHeader, TableLabels } from './CalendarLabels';
import { CalendarLayers } from './CalendarLayers';
import type { ReservationCalendarProps } from './calendarProps';
import { useCalendarCamera } from './useCalendarCamera';
import { useCalendarGestures } from './useCalendarGestures';
import { useCellMarkers } from './useCellMarkers';

function useWeek(props: ReservationCalendarProps) {
  const { rows, tables, rooms, date, roomFilter, experienceFilter, experiences } = props;
  return useMemo(() => {
    const week = calendarWeek({ rows, tables, rooms, date, roomFilter, experienceFilter, experiences });
    return { ...week, hits: calendarHits(week.layoutRows) };
  }, [rows, tables, rooms, date, roomFilter, experienceFilter, experiences]);
}

/** Seven days of one experience, tables by hours: lines on a canvas, with the text laid over it as views. */
export const ReservationCalendar = memo(function ReservationCalendar(props: ReservationCalendarProps) {
  const { experiences, experienceFilter, date, cursorTime, timeFormat, disabled, onVisibleDate } = props;
  const { mode } = useTheme();
  const [size, onLayout] = useMeasuredSize();
  const experience = experiences.find(({ id }) => id === experienceFilter);
  const { layoutRows, contentHeight, hits } = useWeek(props);
  const closed = useMemo(() => closedStretches(experience), [experience]);
  const bounds = useMemo(
    () => ({
      width: Math.max(0, size.width - LEFT),
      height: Math.max(0, size.height - TOP),
      contentWidth: WEEK_WIDTH,
      contentHeight,
    }),
    [size, contentHeight],
  );

  const camera = useCalendarCamera({ date, cursorTime, experience, bounds, onVisibleDate });
  const markers = useCellMarkers(hits, props);
  const creationDisabled = disabled || !experience?.active;
  const gestures = useCalendarGestures({ camera, markers, bounds, hits, creationDisabled }, props);
  const content = { camera, rows: layoutRows, filledHeight: Math.max(contentHeight, bounds.height) };

  return (
    <GestureDetector gesture={gestures}>
      <View collapsable={false} onLayout={onLayout} style={layout.fill}>
        <TrackedCanvas label="Reservation calendar" style={StyleSheet.absoluteFill}>
          <CalendarLayers {...content} size={size} closed={closed} markers={markers} mode={mode} />
        </TrackedCanvas>
        <View style={layout.decoration}>
          <HourHeader camera={camera} timeFormat={timeFormat} />
          <TableLabels {...content} />
          <BookingCards {...content} bounds={bounds} experiences={experiences} timeFormat={timeFormat} />
        </View>
      </View>
    </GestureDetector>
  );
});
