/*
 * Draws the stretch of ruler beside one slot: ticks with the slot's time, a column of dashes for
 * the occupied tables, and the "NOW" marker while the present falls within the slot. The three are
 * separate components because they change for different reasons: the first two are memoised, so a
 * new minute only has to move the marker. All of them are laid out from the height the slot passes
 * in.
 */
import { memo } from 'react';
import { View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { Label } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { DASH_HEIGHT, occupancyColumn } from '../../model/timeline/slotFigures';
import type { TimelineSlot } from '../../model/timeline/timelineItems';
import {
  TIMELINE_GUTTER,
  TIMELINE_INTERVAL,
  TIMELINE_RULER_WIDTH,
} from '../../model/timeline/timelineMetrics';
import { useNowFraction } from './useNowMinute';

/** Ticks stand three minutes apart: `steps` counts them from the half hour. */
const TICKS = [
  { steps: [0], from: 0.5, opacity: 0.4 },
  { steps: [5], from: 0.5, opacity: 0.2 },
  { steps: [1, 2, 3, 4, 6, 7, 8, 9], from: 10.7217, opacity: 0.15 },
];

/**
 * Joins a whole group of ticks into one path, so a slot needs three paths however long it is.
 */
function tickPath({ steps, from }: (typeof TICKS)[number], height: number): string {
  let path = '';
  // An open slot is longer, so the ten ticks repeat down its length. The 1 taken off keeps a
  // leftover of a point or less from starting another run.
  for (let top = 0; top < height - 1; top += TIMELINE_INTERVAL) {
    // Were TIMELINE_INTERVAL 80, step 5 would give "M0.5 40.5H23.5". The ticks all end at 23.5, so
    // a larger start makes a shorter tick.
    for (const step of steps) path += `M${from} ${top + 0.5 + (step * TIMELINE_INTERVAL) / 10}H23.5`;
  }
  return path;
}

/** The ticks and their time. They stay as they are while bookings come and go. */
const StaticTimelineRuler = memo(function StaticTimelineRuler({
  time,
  height,
}: {
  time: string;
  /**
   * Changes when the slot opens or closes, and the paths are then built anew.
   */
  height: number;
}) {
  const isDark = useTheme().mode === 'dark';
  const styles = useStyles();
  return (
    <>
      <Svg width={TIMELINE_RULER_WIDTH} height={height} style={styles.ticks}>
        {TICKS.map((ticks) => (
          <Path
            key={ticks.opacity}
            d={tickPath(ticks, height)}
            stroke={isDark ? '#FFFFFF' : '#000000'}
            strokeOpacity={ticks.opacity}
            strokeLinecap="round"
          />
        ))}
      </Svg>
      <Label
        size={13}
        lineHeight={18}
        align="right"
        color={isDark ? '#FFFFFF' : 'primaryText'}
        style={styles.time}
      >
        {time}
      </Label>
    </>
  );
});

type Occupancy = Pick<TimelineSlot, 'occupiedTables' | 'totalTables'> & { height: number };

const OccupancyColumn = memo(function OccupancyColumn({ occupiedTables, totalTables, height }: Occupancy) {
  const styles = useStyles();
  // What remains after the dashes and the colour is style for the column, laid over the fixed one.
  const { dashes, color, ...column } = occupancyColumn(occupiedTables, totalTables, height);
  if (dashes === 0) return null;
  // 3 of 8 tables is 37.5, read out as 38 percent.
  const percent = Math.round((100 * occupiedTables) / totalTables);
  // Dashes spread over the full column only in a slot longer than one interval. A single dash is
  // centred, as spreading would leave it at the top.
  const justifyContent = height > TIMELINE_INTERVAL && dashes > 1 ? 'space-between' : 'center';
  return (
    <View
      accessible
      role="img"
      aria-label={`${occupiedTables} of ${totalTables} tables occupied, ${percent} percent`}
      style={[styles.column, column, { justifyContent }]}
    >
      {Array.from({ length: dashes }, (_, dash) => dash).map((dash) => (
        <View key={dash} style={[styles.dash, { backgroundColor: color }]} />
      ))}
    </View>
  );
});

/**
 * The pill is 20 high, 16 of text and 2 of padding above and below, so taking off 10.5 puts its
 * middle half a point above the exact spot. That is where the first tick and the time have their
 * middle too. Halfway through a slot 240 high, the top is 109.5.
 */
function TimelineNowMarker({ height, fraction }: { height: number; fraction: number }) {
  const styles = useStyles();
  return (
    <View
      accessible
      role="img"
      aria-label="Current time"
      style={[layout.row, styles.now, { top: fraction * height - 10.5 }]}
    >
      <View style={styles.nowPill}>
        <Label size={12} lineHeight={16} color="#FFFFFF">
          NOW
        </Label>
      </View>
      <View style={styles.nowLine} />
    </View>
  );
}

export function TimelineRuler({ slot, height }: { slot: TimelineSlot; height: number }) {
  const { time, occupiedTables, totalTables } = slot;
  // Null in a slot that does not hold the present, which then has no marker.
  const nowFraction = useNowFraction(slot);
  return (
    <View style={layout.decoration}>
      <StaticTimelineRuler time={time} height={height} />
      <OccupancyColumn {...{ height, occupiedTables, totalTables }} />
      {nowFraction !== null && <TimelineNowMarker height={height} fraction={nowFraction} />}
    </View>
  );
}

/**
 * The marker has the higher zIndex, so it covers the time where the two meet.
 */
const useStyles = themedStyles(({ colors }) => ({
  ticks: { position: 'absolute', top: -1, right: TIMELINE_GUTTER },
  time: { position: 'absolute', top: -9.5, right: 55, width: 48, opacity: 0.5, zIndex: 1 },
  column: { position: 'absolute', top: 0, right: 7, width: 11, gap: DASH_HEIGHT },
  dash: { height: DASH_HEIGHT, borderRadius: DASH_HEIGHT / 2 },
  now: { position: 'absolute', right: 0, zIndex: 2 },
  nowPill: { paddingVertical: 2, paddingHorizontal: 8, borderRadius: 7, backgroundColor: colors.primaryUI },
  nowLine: { width: TIMELINE_GUTTER + TIMELINE_RULER_WIDTH, height: 2, backgroundColor: colors.primaryUI },
}));
