/*
 * Draws the timeline as a virtualised list of day rows and half-hour slots, and ties its scroll
 * position to the workspace's cursor. Bookings become items, items and the set of open slots
 * become layouts, and both together give the markers that turn a scroll offset into a time.
 * Scrolling goes through those markers to the cursor, while a jump goes the other way, from the
 * selected date and time to an offset. No jump happens before a date is set and the viewport is
 * measured; after that a new top day, experience or jump count triggers one.
 */
import { memo, type Ref, useCallback, useEffect, useMemo, useState } from 'react';
import { type CellRendererProps, FlatList, type ListRenderItemInfo, StyleSheet, View } from 'react-native';
import Animated, { scrollTo, useAnimatedRef } from 'react-native-reanimated';
import { scheduleOnUI } from 'react-native-worklets';
import { renderDragScroll } from '@/platform/scrolling';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { useStableCallback } from '@/ui/useStableCallback';
import { longDayLabel } from '../../model/bookingLabels';
import { markerAt, quarterHourMarkers } from '../../model/timeline/quarterHourMarkers';
import {
  type TimelineItem,
  type TimelineSlot,
  type TimelineSources,
  timelineItems,
  timelineKey,
} from '../../model/timeline/timelineItems';
import { offsetShowing, type TimelineItemLayout, timelineLayout } from '../../model/timeline/timelineLayout';
import { DAY_ROW_HEIGHT, TIMELINE_SLOT_HEIGHT } from '../../model/timeline/timelineMetrics';
import { type WeatherDay, weatherBySlot } from '../../model/weather';
import { type TimelineAdvance, useHoldToAdvance } from '../scrub/useHoldToAdvance';
import { type ScrubProps, useScrub } from '../scrub/useScrub';
import { SlotItem } from './SlotItem';
import { LIST_INSET } from './timelineLook';
import { NowMinuteContext, useNowFraction, useNowMinute } from './useNowMinute';

/** Keep the callbacks stable, or every slot is drawn again. */
interface ReservationListProps extends TimelineSources, ScrubProps {
  /** The cursor as last committed. */
  selectedDate: string;
  /**
   * A new time or date does not scroll the list by itself: both are only read when the next jump
   * runs.
   */
  selectedTime: string;
  /** Whenever it rises, the list scrolls to the cursor. */
  jumpCount: number;
  timezone: string;
  weatherDays: readonly WeatherDay[];
  /**
   * Together with scrubForwardRef this goes to useHoldToAdvance, which gets the same scroll limit
   * as the jumps.
   */
  advanceEnabled: boolean;
  scrubForwardRef: Ref<TimelineAdvance>;
  onOpen(bookingId: string): void;
  onNew(date: string, time: string): void;
  /**
   * Takes the time first and the date second, the reverse of onNew. Both are strings, so the
   * compiler will not notice a swap.
   */
  onTime(time: string, date: string): void;
  onDate(date: string): void;
}

/** Lets the last slot scroll clear of the status panel. */
const SPACE_BELOW = TIMELINE_SLOT_HEIGHT + 24;

const AnimatedList = Animated.createAnimatedComponent(FlatList<TimelineItem>);

/** The "NOW" marker reaches above its own cell, so that cell lies over its neighbours. */
function TimelineCell({ item, style, children, onLayout, onFocusCapture }: CellRendererProps<TimelineItem>) {
  // Read from context in the cell itself, so a new minute moves the raised cell even when the list
  // has no reason to draw its cells again. A day row gets null and stays at 0.
  const zIndex = useNowFraction(item) === null ? 0 : 2;
  return (
    <View {...{ onLayout, onFocusCapture }} style={[style, { zIndex }]}>
      {children}
    </View>
  );
}

function DayRow({ date, onDate }: { date: string; onDate(date: string): void }) {
  return (
    <Touchable onPress={() => onDate(date)} style={styles.day}>
      <Text size={16} weight="medium">
        {longDayLabel(date)}
      </Text>
    </Touchable>
  );
}

function useTimeline({ rows, capacityRows, capacityTables, date, experience, onTime }: ReservationListProps) {
  // Holds keys and not slots, so a slot stays open when new bookings rebuild the items. A slot
  // starts closed.
  const [opened, setOpened] = useState<ReadonlySet<string>>(new Set());
  const items = useMemo(
    () => timelineItems({ rows, capacityRows, capacityTables, date, experience }),
    [rows, capacityRows, capacityTables, date, experience],
  );
  // Runs parallel to the items: the list looks up layouts[index] for the item at that index
  // instead of measuring it. The drawn heights, itemLength in SlotItem and DAY_ROW_HEIGHT in the
  // day row, must agree with these lengths, or cells would sit in the wrong place.
  const layouts = useMemo(() => timelineLayout(items, opened), [items, opened]);
  const serviceStart = experience?.service_start;
  const markers = useMemo(
    () => quarterHourMarkers(items, layouts, serviceStart),
    [items, layouts, serviceStart],
  );

  const toggle = useCallback(
    (slot: TimelineSlot) => {
      // Closing a slot selects its time just as opening it does.
      onTime(slot.time, slot.date);
      setOpened((before) => {
        const after = new Set(before);
        // delete returns true when the key was there, which closes the slot; otherwise the key is
        // added and the slot opens. The work is done on a copy, because React would skip the
        // update if it got the same set back.
        if (!after.delete(timelineKey(slot))) after.add(timelineKey(slot));
        return after;
      });
    },
    [onTime],
  );
  return { items, layouts, markers, opened, toggle };
}

/** The days ahead in half hours. Scrolling it moves the workspace's cursor. */
export const ReservationList = memo(function ReservationList(props: ReservationListProps) {
  const { date, experience, onOpen, onNew, onDate } = props;
  const { items, layouts, markers, opened, toggle } = useTimeline(props);
  const nowMinute = useNowMinute(props.timezone);
  const weatherAt = useMemo(() => weatherBySlot(props.weatherDays), [props.weatherDays]);
  const list = useAnimatedRef<FlatList<TimelineItem>>();
  const [viewport, onLayout] = useMeasuredSize();
  const scrub = useScrub(markers, props);

  const last = layouts.at(-1);
  // The furthest offset the list can reach. If the last item ended at 2000, SPACE_BELOW were 100
  // and the viewport 800 high, it would be 1300. A list shorter than its viewport, or an empty
  // one, gives 0.
  const limit = last ? Math.max(0, last.offset + last.length + SPACE_BELOW - viewport.height) : 0;
  useHoldToAdvance({ handle: props.scrubForwardRef, list, scrub, limit, enabled: props.advanceEnabled });

  // The list comes to the cursor, which keeps its exact time instead of taking the one at the top edge.
  const showCursor = useStableCallback(() => {
    const wanted = offsetShowing({ date: props.selectedDate, time: props.selectedTime }, items, layouts);
    const offset = Math.min(wanted, limit);
    // Looked up at the limited offset, where the list really comes to rest. Near the end of the
    // timeline that can be an earlier minute than the selected one.
    const minute = markerAt(markers, offset)?.position.minute ?? null;
    const { appliedMinute } = scrub;
    // In one step: sent apart, the scroll can reach the UI thread first, and move the cursor.
    scheduleOnUI(() => {
      'worklet';
      appliedMinute.set(minute);
      scrollTo(list, 0, offset, false);
    });
  });
  // Bookings after midnight can put the day before above the first day once they have loaded.
  const topDay = date && viewport.height > 0 ? items[0]?.date : undefined;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these moves the cursor or the slots
  useEffect(() => (topDay ? showCursor() : undefined), [topDay, experience?.id, props.jumpCount, showCursor]);

  // Closes over the open slots and the weather, so it has to be a new function when they change:
  // the list draws its cells again only when one of its own props does. The memo on SlotItem then
  // passes over slots whose props are the same.
  const renderItem = ({ item }: ListRenderItemInfo<TimelineItem>) =>
    item.kind === 'day' ? (
      <DayRow date={item.date} onDate={onDate} />
    ) : (
      <SlotItem
        slot={item}
        expanded={opened.has(timelineKey(item))}
        experience={experience}
        weather={weatherAt(item.date, item.time)}
        onToggle={toggle}
        onOpen={onOpen}
        onNew={onNew}
      />
    );

  return (
    <NowMinuteContext value={nowMinute}>
      <View role="group" aria-label="Reservation timeline" onLayout={onLayout} style={layout.fill}>
        <AnimatedList
          ref={list}
          data={items}
          keyExtractor={timelineKey}
          renderItem={renderItem}
          getItemLayout={(_, index) => layouts[index] as TimelineItemLayout}
          CellRendererComponent={TimelineCell}
          renderScrollComponent={renderDragScroll}
          onScroll={scrub.onScroll}
          scrollEventThrottle={16}
          initialNumToRender={12}
          maxToRenderPerBatch={8}
          windowSize={5}
          removeClippedSubviews
          showsVerticalScrollIndicator={false}
          contentContainerStyle={styles.content}
        />
      </View>
    </NowMinuteContext>
  );
});

/**
 * The bottom padding has to stay the SPACE_BELOW that the scroll limit counts on, or jumps would
 * stop short or aim past the end.
 */
const styles = StyleSheet.create({
  content: { paddingLeft: LIST_INSET, paddingBottom: SPACE_BELOW },
  day: { height: DAY_ROW_HEIGHT, justifyContent: 'center', paddingHorizontal: 12 },
});
