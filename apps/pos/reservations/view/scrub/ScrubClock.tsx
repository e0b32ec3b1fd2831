/*
 * Draws the cursor's time as text and redraws itself when that time changes, so its parent need
 * not follow the cursor.
 */
import { StyleSheet } from 'react-native';
import { Text } from '@/ui/Text';
import type { ReservationCursor } from '../../model/reservationCursor';
import { useCursorField } from './useCursorField';

interface ScrubClockProps {
  time: ReservationCursor;
  fontSize?: number;
  width?: number;
}

export function ScrubClock({ time, fontSize = 15, width = 48 }: ScrubClockProps) {
  return (
    <Text
      aria-label="Selected reservation time"
      size={fontSize}
      weight="medium"
      align="center"
      allowFontScaling={false}
      style={[styles.clock, { width }]}
    >
      {useCursorField(time, 'time')}
    </Text>
  );
}

/**
 * Digits of equal width, in a box of fixed width, keep the clock from jittering as the time runs.
 */
const styles = StyleSheet.create({
  clock: { includeFontPadding: false, fontVariant: ['tabular-nums'] },
});
