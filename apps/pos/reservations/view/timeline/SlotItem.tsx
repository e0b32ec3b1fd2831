/*
 * Draws one half hour of the timeline, with a header that can be pressed, its bookings or an empty
 * notice while it is open, and the ruler at its side. Whether it is open is decided by the list,
 * to which a press on the header only reports the slot. The height comes from the same module as
 * the list's layouts and is also given to the ruler, so that the ticks run the full length of an
 * open slot.
 */
import { WarningCircleIcon } from 'phosphor-react-native/src/icons/WarningCircle';
import { memo, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { SlotAccordionHeader } from '@/ui/tabs/SlotAccordionHeader';
import { useTheme } from '@/ui/theme/useTheme';
import type { ReservationExperience } from '../../model/experience';
import { slotFigures } from '../../model/timeline/slotFigures';
import type { TimelineSlot } from '../../model/timeline/timelineItems';
import { itemLength } from '../../model/timeline/timelineLayout';
import {
  EMPTY_SLOT_HEIGHT,
  TIMELINE_GUTTER,
  TIMELINE_INTERVAL,
  TIMELINE_RULER_WIDTH,
  TIMELINE_SLOT_HEIGHT,
} from '../../model/timeline/timelineMetrics';
import type { WeatherHour } from '../../model/weather';
import { NewButton } from '../shared/NewButton';
import { SlotWeather } from '../weather/SlotWeather';
import { ReservationRow } from './ReservationRow';
import { SlotSummary } from './SlotSummary';
import { TimelineRuler } from './TimelineRuler';
import { SlotShine } from './timelineLook';
import { useNowFraction } from './useNowMinute';

interface SlotItemProps {
  slot: TimelineSlot;
  expanded: boolean;
  /**
   * Serves to name the experience on rows whose experience_id matches its id; other rows get no
   * name.
   */
  experience?: ReservationExperience;
  weather?: WeatherHour;
  onToggle(slot: TimelineSlot): void;
  onOpen(bookingId: string): void;
  onNew(date: string, time: string): void;
}

/**
 * The date and time are in the button's label because several empty slots can be open at once, and
 * their buttons would otherwise sound alike. The fixed height stands in for the rows of a slot
 * with bookings.
 */
function EmptySlot({ slot: { date, time }, onNew }: Pick<SlotItemProps, 'slot' | 'onNew'>) {
  return (
    <View style={[layout.centered, styles.empty]}>
      <SlotShine last />
      <Text weight="medium">No reservations</Text>
      <SmallText style={styles.emptyHint}>No reservations for this timeslot</SmallText>
      <NewButton aria-label={`New reservation for ${date} at ${time}`} onPress={() => onNew(date, time)} />
    </View>
  );
}

/** The "NOW" pill reaches into the current slot, where it would cover the last figure. */
function ClearOfNowMarker({ slot, children }: { slot: TimelineSlot; children: ReactNode }) {
  // A component of its own, so that a new minute redraws this wrapper and the ruler but not the
  // slot with all its bookings. Only the current slot gives up the 28 points.
  const isCurrent = useNowFraction(slot) !== null;
  return <View style={isCurrent && styles.besideNow}>{children}</View>;
}

/** Half an hour of the timeline: its header, what it holds while open, and its stretch of the ruler. */
export const SlotItem = memo(function SlotItem(props: SlotItemProps) {
  const { slot, expanded, experience, weather, onToggle, onOpen, onNew } = props;
  const { colors } = useTheme();
  const { time, bookings, guests } = slot;
  // The unassigned flag is used twice: for the warning sign at the left of the header and, within
  // the summary, for the colour of the figures.
  const figures = slotFigures(bookings);
  // Set on the outer view instead of being left to the contents, since the list has already placed
  // the next item by this length.
  const height = itemLength(slot, expanded);

  return (
    <View style={{ height }}>
      <View style={styles.body}>
        <SlotAccordionHeader
          expanded={expanded}
          label={`${time}, ${bookings.length} reservations, ${guests} guests`}
          onPress={() => onToggle(slot)}
        >
          <View style={[layout.row, styles.header]}>
            <View style={[layout.row, styles.signs]}>
              {figures.unassigned && (
                <View role="img" aria-label="Unassigned reservations">
                  <WarningCircleIcon size={18} color={colors.negativeColor} />
                </View>
              )}
              <SlotWeather weather={weather} />
            </View>
            <ClearOfNowMarker slot={slot}>
              <SlotSummary {...figures} />
            </ClearOfNowMarker>
          </View>
        </SlotAccordionHeader>
        {expanded && bookings.length === 0 && <EmptySlot slot={slot} onNew={onNew} />}
        {expanded &&
          bookings.map((row, index) => (
            <ReservationRow
              key={row.id}
              row={row}
              experienceName={row.experience_id === experience?.id ? experience?.name : undefined}
              first={index === 0}
              last={index === bookings.length - 1}
              onOpen={onOpen}
            />
          ))}
      </View>
      <TimelineRuler slot={slot} height={height} />
    </View>
  );
});

/**
 * With this top margin, a header of TIMELINE_SLOT_HEIGHT would end half a point below
 * TIMELINE_INTERVAL. The right margin keeps the body clear of the ruler and its gutter, with 10
 * points to spare.
 */
const styles = StyleSheet.create({
  body: {
    marginTop: TIMELINE_INTERVAL + 0.5 - TIMELINE_SLOT_HEIGHT,
    marginRight: TIMELINE_GUTTER + TIMELINE_RULER_WIDTH + 10,
  },
  header: { justifyContent: 'space-between' },
  signs: { gap: 8 },
  besideNow: { marginRight: 28 },
  empty: { height: EMPTY_SLOT_HEIGHT },
  emptyHint: { marginTop: 4, marginBottom: 8 },
});
