/*
 * Shows how the selected half hour's bookings divide by status, as a coloured bar with a legend
 * below it. The legend lists all the counts but spells out one status name at a time. A timer
 * moves the name on, and a tap on an entry picks it and restarts the timer. The titles only follow
 * the active flag they are given, sliding open or shut when it changes.
 */
import { memo, useEffect, useState } from 'react';
import { View } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { Touchable } from '@/ui/buttons/Touchable';
import { Label } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { useVisibleEffect } from '@/ui/screens/screenEffects';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { useReducedMotion } from '@/ui/useReducedMotion';
import type { SlotStatusCount } from '../../model/timeline/slotFigures';
import { TIMELINE_SLOT_HEIGHT } from '../../model/timeline/timelineMetrics';
import { Fade, LIST_INSET } from './timelineLook';

const SHOWN_MS = 5500;
const SLIDE = { duration: 500 };
const LEGEND_TEXT = { muted: true, size: 13, lineHeight: 20, numberOfLines: 1 };
/**
 * The 3 points at either side add up to the legend's smallest gap of 6, so the touch areas of
 * neighbours meet without overlapping.
 */
const TOUCH_AREA = { top: 10, bottom: 10, left: 3, right: 3 };

/** Slides open beside its count while active. */
const SlotStatusTitle = memo(function SlotStatusTitle({ label, active }: { label: string; active: boolean }) {
  const styles = useStyles();
  const reducedMotion = useReducedMotion();
  const [{ width }, onLayout] = useMeasuredSize();
  // Starts at its final value, so the name on show at first is open at once and does not slide in.
  const progress = useSharedValue(Number(active));
  useEffect(() => {
    // With reduced motion the title jumps to open or shut instead of sliding.
    progress.set(reducedMotion ? Number(active) : withTiming(Number(active), SLIDE));
  }, [progress, active, reducedMotion]);
  // Rounded up so that the open title does not cut off a fraction of its last letter: a name 61.2
  // wide opens to 62, and to 31 halfway.
  const sliding = useAnimatedStyle(() => ({
    width: Math.ceil(width) * progress.get(),
    opacity: progress.get(),
  }));
  return (
    <Animated.View style={[styles.title, sliding]}>
      <View style={styles.titleRoom}>
        <Label {...LEGEND_TEXT} onLayout={onLayout} style={styles.titleText}>
          {label}
        </Label>
      </View>
    </Animated.View>
  );
});

/** There is room for one name only, so the names take turns. */
function SlotStatusLegend({ statuses }: { statuses: SlotStatusCount[] }) {
  const styles = useStyles();
  // A record, so that tapping the entry on show starts its turn anew.
  const [shown, setShown] = useState({ index: 0 });
  // With reduced motion the names take no turns, and a tap is the only way to another one.
  const cycles = !useReducedMotion();
  useVisibleEffect(() => {
    if (!cycles) return;
    // Wraps round at the end: with three statuses, index 2 is followed by (2 + 1) % 3 = 0. The new
    // record makes the effect run again, which sets the next timeout; with a single status the
    // same name simply stays.
    const turn = setTimeout(() => setShown({ index: (shown.index + 1) % statuses.length }), SHOWN_MS);
    return () => clearTimeout(turn);
  }, [cycles, shown, statuses.length]);

  return (
    <View style={[layout.row, styles.legend]}>
      {statuses.map(({ key, label, count, color }, index) => (
        <Touchable
          key={key}
          aria-label={`${label}: ${count} reservations`}
          aria-selected={index === shown.index}
          hitSlop={TOUCH_AREA}
          onPress={() => setShown({ index })}
          style={layout.row}
        >
          <View style={[styles.dot, { backgroundColor: color }]} />
          <Label {...LEGEND_TEXT}>{count}</Label>
          <SlotStatusTitle label={label} active={index === shown.index} />
        </Touchable>
      ))}
    </View>
  );
}

/** The bookings of the selected half hour by status, over the foot of the timeline. */
export const StatusPanel = memo(function StatusPanel({ statuses }: { statuses: SlotStatusCount[] }) {
  // Segments start 5 wide and share the rest by count, so a small count stays visible. In a bar
  // 104 wide, counts of 3 and 1 leave 92 to share after the gap of 2, which makes them 74 and 28
  // wide.
  const { colors, mode } = useTheme();
  const styles = useStyles();
  return (
    <View style={styles.panel}>
      <Fade from={mode === 'dark' ? '#0D0D0D' : colors.secondaryBackground} to={colors.background} />
      <View style={styles.bar}>
        {statuses.map(({ key, count, color }) => (
          <View key={key} style={[styles.segment, { flexGrow: count, backgroundColor: color }]} />
        ))}
      </View>
      <SlotStatusLegend statuses={statuses} />
    </View>
  );
});

/**
 * The panel lies over the list, starting at the same left inset. Its height is tied to the space
 * below the last slot in ReservationList, which is 24 points more.
 */
const useStyles = themedStyles(({ colors }) => ({
  panel: {
    position: 'absolute',
    left: LIST_INSET,
    right: 0,
    bottom: 0,
    height: TIMELINE_SLOT_HEIGHT,
    justifyContent: 'center',
    gap: 10,
    paddingHorizontal: 12,
    borderTopLeftRadius: 12,
    borderTopRightRadius: 12,
    overflow: 'hidden',
  },
  bar: {
    flexDirection: 'row',
    height: 5,
    gap: 2,
    borderRadius: 3,
    overflow: 'hidden',
    backgroundColor: colors.subtleSurface,
  },
  segment: { flexBasis: 5, flexShrink: 0 },
  legend: { justifyContent: 'space-between', gap: 6 },
  dot: { width: 7, height: 7, marginRight: 6, borderRadius: 3.5 },
  title: { height: 20, overflow: 'hidden' },
  // Wide enough for the name to take its own width, however far the title is open.
  titleRoom: { position: 'absolute', width: 200, alignItems: 'flex-start' },
  titleText: { paddingLeft: 6 },
}));
