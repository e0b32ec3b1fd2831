import { useEffect, useMemo } from 'react';
import {
  cancelAnimation,
  ReduceMotion,
  type SharedValue,
  useAnimatedScrollHandler,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN, scheduleOnUI } from 'react-native-worklets';
import type { ReservationCursor } from '../../model/reservationCursor';
import { markerAt, type QuarterHourMarker } from '../../model/timeline/quarterHourMarkers';

export interface ScrubProps {
  scrubTime: ReservationCursor;
  scrubVisibility: SharedValue<number>;
  scrubTickSequence: SharedValue<number>;
  /** The cursor has crossed a quarter hour. Both callbacks must keep their identity. */
  onScrubTick(atMs: number, sequence: number): void;
  onScrubEnd(time: string, date: string): void;
}

type ScrubPhase = 'idle' | 'dragging' | 'coasting' | 'holding';

/** A list that has not moved for so long has come to rest. It is a timer, so reduced motion must not skip it. */
const REST = { duration: 150, reduceMotion: ReduceMotion.Never };

export type Scrub = ReturnType<typeof useScrub>;

/** Makes the time at the list's top edge the cursor's. All of it runs on the UI thread. */
export function useScrub(markers: QuarterHourMarker[], props: ScrubProps) {
  const { scrubTime, scrubVisibility, scrubTickSequence, onScrubTick, onScrubEnd } = props;
  const table = useSharedValue(markers);
  useEffect(() => table.set(markers), [table, markers]);
  const phase = useSharedValue<ScrubPhase>('idle');
  const scrollOffset = useSharedValue(0);
  const restTimer = useSharedValue(0);
  /** The minute of the marker applied last. Until another is reached, the cursor may be put elsewhere. */
  const appliedMinute = useSharedValue<number | null>(null);

  const steps = useMemo(() => {
    function follow(offset: number) {
      'worklet';
      scrollOffset.set(offset);
      const position = markerAt(table.get(), offset)?.position;
      if (!position || position.minute === appliedMinute.get()) return;
      const hasMoved = position.minute !== scrubTime.get().minute;
      appliedMinute.set(position.minute);
      scrubTime.set(position);
      if (phase.get() === 'idle' || !hasMoved) return;
      scrubTickSequence.set(scrubTickSequence.get() + 1);
      scheduleOnRN(onScrubTick, Date.now(), scrubTickSequence.get());
    }

    /** Where the quarter hour after the cursor's begins. */
    function nextOffset() {
      'worklet';
      const { minute } = scrubTime.get();
      return table.get().find(({ position }) => position.minute > minute)?.offset;
    }

    function begin(next: ScrubPhase) {
      'worklet';
      cancelAnimation(restTimer);
      phase.set(next);
      scrubVisibility.set(withTiming(1, { duration: 100 }));
    }

    function finishScrub() {
      'worklet';
      if (phase.get() === 'idle') return;
      phase.set('idle');
      scrubVisibility.set(withDelay(250, withTiming(0, { duration: 180 })));
      const { time, date } = scrubTime.get();
      scheduleOnRN(onScrubEnd, time, date);
    }

    function finishWhenIdle() {
      'worklet';
      restTimer.set(0);
      restTimer.set(
        withTiming(1, REST, (ranOut) => {
          if (ranOut && phase.get() === 'coasting') finishScrub();
        }),
      );
    }

    function coast() {
      'worklet';
      if (phase.get() === 'holding') return;
      begin('coasting');
      finishWhenIdle();
    }

    return { follow, nextOffset, begin, coast, finishScrub, finishWhenIdle };
  }, [
    table,
    phase,
    scrollOffset,
    restTimer,
    appliedMinute,
    scrubTime,
    scrubVisibility,
    scrubTickSequence,
    onScrubTick,
    onScrubEnd,
  ]);

  const { follow, nextOffset, begin, coast, finishScrub, finishWhenIdle } = steps;
  // A list that goes away in mid-fling sends no last event, and the large clock would stay up.
  useEffect(() => () => scheduleOnUI(finishScrub), [finishScrub]);
  const onScroll = useAnimatedScrollHandler({
    onScroll({ contentOffset }) {
      if (phase.get() === 'coasting') finishWhenIdle();
      follow(contentOffset.y);
    },
    onBeginDrag() {
      begin('dragging');
      appliedMinute.set(null);
    },
    onEndDrag() {
      coast();
    },
    onMomentumBegin() {
      coast();
    },
    onMomentumEnd({ contentOffset }) {
      if (phase.get() !== 'coasting') return;
      // The last scroll event may have been throttled away.
      follow(contentOffset.y);
      finishScrub();
    },
  });

  return { onScroll, phase, scrollOffset, appliedMinute, follow, nextOffset, begin, finishScrub };
}
