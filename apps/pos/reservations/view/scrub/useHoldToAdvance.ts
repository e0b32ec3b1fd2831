import { type Ref, useEffect, useImperativeHandle } from 'react';
import type { FlatList } from 'react-native';
import { type AnimatedRef, scrollTo, useFrameCallback, useSharedValue } from 'react-native-reanimated';
import { scheduleOnUI } from 'react-native-worklets';
import { useVisibleEffect } from '@/ui/screens/screenEffects';
import { useStableCallback } from '@/ui/useStableCallback';
import type { TimelineItem } from '../../model/timeline/timelineItems';
import type { Scrub } from './useScrub';

/** Moves the timeline on without a finger on it. */
export interface TimelineAdvance {
  hold(held: boolean): void;
  /** To the next quarter hour. */
  step(): void;
}

interface HoldOptions {
  handle: Ref<TimelineAdvance>;
  list: AnimatedRef<FlatList<TimelineItem>>;
  scrub: Scrub;
  /** The furthest that the list can scroll. */
  limit: number;
  enabled: boolean;
}

const PIXELS_PER_SECOND = 180;
const USUAL_FRAME_MS = 16;
/** After a dropped frame the list slows down rather than jumps. */
const LONGEST_FRAME_MS = 32;

export function useHoldToAdvance({ handle, list, scrub, limit, enabled }: HoldOptions): void {
  const { phase, scrollOffset, appliedMinute, follow, nextOffset, begin, finishScrub } = scrub;
  const holdOffset = useSharedValue(0);

  function moveTo(offset: number) {
    'worklet';
    scrollTo(list, 0, offset, false);
    follow(offset);
  }

  const frames = useFrameCallback(({ timeSincePreviousFrame }) => {
    if (phase.get() !== 'holding') return;
    const elapsed = Math.min(timeSincePreviousFrame ?? USUAL_FRAME_MS, LONGEST_FRAME_MS);
    if (holdOffset.get() >= limit) return finishScrub();
    holdOffset.set(Math.min(limit, holdOffset.get() + (PIXELS_PER_SECOND * elapsed) / 1000));
    scrollTo(list, 0, holdOffset.get(), false);
  }, false);

  function hold(held: boolean) {
    if (held && !enabled) return;
    frames.setActive(held);
    scheduleOnUI(() => {
      'worklet';
      const now = phase.get();
      if (held && now !== 'dragging' && now !== 'holding') {
        holdOffset.set(scrollOffset.get());
        begin('holding');
      } else if (!held && now === 'holding') {
        // The list's own report of its last move is still on its way.
        moveTo(Math.round(holdOffset.get()));
        finishScrub();
      }
    });
  }

  function step() {
    if (!enabled) return;
    scheduleOnUI(() => {
      'worklet';
      const offset = nextOffset();
      if (phase.get() !== 'idle' || offset === undefined) return;
      begin('coasting');
      // The list may stand on that quarter hour already, with the cursor put elsewhere by a tap.
      appliedMinute.set(null);
      moveTo(Math.min(limit, Math.ceil(offset)));
      finishScrub();
    });
  }

  useImperativeHandle(handle, () => ({ hold, step }));
  const release = useStableCallback(() => hold(false));
  useEffect(() => (enabled ? undefined : release()), [enabled, release]);
  useVisibleEffect(() => release, [release]);
}
