/*
 * Renders the two fixed edges of the calendar, the hours along the top and the tables down the
 * left side. Each edge hands its ZoomLayer only the camera values of its own axis, so the hours
 * stay put in a vertical pan and the table names in a horizontal one. Both clip what slides out of
 * their strip.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import type { CalendarRow } from '../../model/calendar/calendarLayout';
import { CALENDAR_HOUR, DAYS, LEFT, TOP, WEEK_WIDTH } from '../../model/calendar/calendarMetrics';
import { clock, type TimeFormat, timeLabel } from '../../model/reservationTime';
import type { LiveCamera } from './useCalendarCamera';
import { ZoomBox, ZoomLayer } from './ZoomBox';

/**
 * Hours are counted through the whole week without starting again each day. Hour 30 sits 30 hour
 * widths from the left and gives clock 1800 minutes.
 */
const HOURS = Array.from({ length: DAYS * 24 }, (_, hour) => hour);
/** Keeps the hours within the bar drawn behind them. */
const HEADER_INSET = 11;

interface HourHeaderProps {
  camera: LiveCamera;
  timeFormat: TimeFormat;
}

export const HourHeader = memo(function HourHeader({ camera, timeFormat }: HourHeaderProps) {
  return (
    <View style={styles.header}>
      <View style={styles.headerOrigin}>
        <ZoomLayer width={WEEK_WIDTH} height={TOP} x={camera.x} zoom={camera.zoom}>
          {HOURS.map((hour) => (
            <ZoomBox
              key={hour}
              left={hour * CALENDAR_HOUR}
              width={CALENDAR_HOUR}
              height={TOP}
              style={layout.centered}
            >
              <Text size={12} lineHeight={16} weight="medium" color="secondaryText" numberOfLines={1}>
                {timeLabel(clock(hour * 60), timeFormat)}
              </Text>
            </ZoomBox>
          ))}
        </ZoomLayer>
      </View>
    </View>
  );
});

interface TableLabelsProps {
  camera: LiveCamera;
  rows: readonly CalendarRow[];
  filledHeight: number;
}

/**
 * The rows bring the same top and height that the cards and grid lines are laid out from, so the
 * names stay level with them as long as all get the same rows.
 */
export const TableLabels = memo(function TableLabels({ camera, rows, filledHeight }: TableLabelsProps) {
  return (
    <>
      <View style={[styles.label, styles.corner]}>
        <Text size={14} lineHeight={20} weight="medium">
          Tables
        </Text>
      </View>
      <View style={styles.column}>
        <ZoomLayer width={LEFT} height={filledHeight} y={camera.y} verticalZoom={camera.verticalZoom}>
          {rows.map(({ table, top, height }) => (
            <ZoomBox key={table.id} top={top} width={LEFT} height={height} style={styles.label}>
              <Text size={16} lineHeight={20} weight="medium" numberOfLines={1}>
                {table.name}
              </Text>
              <Text size={12} lineHeight={16} color="secondaryText" numberOfLines={2}>
                {table.detail}
              </Text>
            </ZoomBox>
          ))}
        </ZoomLayer>
      </View>
    </>
  );
});

/**
 * The header clips 11 inside the calendar's left edge, and headerOrigin moves its content back by
 * the same 11. Hour 0 therefore still starts at LEFT, in line with the grid; changing one without
 * the other would shift the hours.
 */
const styles = StyleSheet.create({
  header: {
    position: 'absolute',
    left: LEFT + HEADER_INSET,
    right: HEADER_INSET,
    height: TOP,
    overflow: 'hidden',
  },
  headerOrigin: { marginLeft: -HEADER_INSET, height: TOP },
  corner: { width: LEFT, height: TOP },
  column: { position: 'absolute', top: TOP, bottom: 0, width: LEFT, overflow: 'hidden' },
  label: { justifyContent: 'center', gap: 2, paddingHorizontal: 16 },
});
