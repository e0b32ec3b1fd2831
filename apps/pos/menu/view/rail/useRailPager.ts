import { useEffect, useMemo } from 'react';
import { Gesture } from 'react-native-gesture-handler';
import {
  cancelAnimation,
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { clamp } from '@/lib/clamp';
import { cancelPress } from '@/platform/touches';
import { useFingerPause } from '@/ui/useFingerPause';
import { useStableCallback } from '@/ui/useStableCallback';
import { CATEGORY_RAIL_WIDTH as TRAVEL } from './railMetrics';

export type RailPage = 'categories' | 'campaigns';

const SLOP = 12;
const FLING_SPEED = 150;
const SETTLING = { duration: 240, easing: Easing.out(Easing.cubic) };

/** Slides the categories off the deals that lie beneath. The main thread hears only of a settled swipe. */
export function useRailPager(page: RailPage, onPageChange: (page: RailPage) => void) {
  const restingOffset = page === 'campaigns' ? TRAVEL : 0;
  const offset = useSharedValue(restingOffset);
  const target = useSharedValue(restingOffset);
  const dragStart = useSharedValue<number | null>(null);
  const { noteMove, hasPaused } = useFingerPause();
  const report = useStableCallback(onPageChange);

  useEffect(() => {
    if (target.value === restingOffset) return;
    dragStart.value = null;
    target.value = restingOffset;
    offset.value = withTiming(restingOffset, SETTLING);
  }, [restingOffset, offset, target, dragStart]);

  const swipe = useMemo(
    () =>
      Gesture.Pan()
        .maxPointers(1)
        .activeOffsetX([-SLOP, SLOP])
        .failOffsetY([-SLOP, SLOP])
        .onStart(({ translationX }) => {
          scheduleOnRN(cancelPress);
          cancelAnimation(offset);
          dragStart.value = offset.value + translationX;
        })
        .onUpdate(({ translationX }) => {
          noteMove();
          if (dragStart.value !== null) offset.value = clamp(dragStart.value - translationX, 0, TRAVEL);
        })
        .onEnd(({ velocityX }, lifted) => {
          if (dragStart.value === null) return;
          const flung = lifted && !hasPaused() && Math.abs(velocityX) >= FLING_SPEED;
          const showsDeals = flung ? velocityX < 0 : offset.value >= TRAVEL / 2;
          dragStart.value = null;
          target.value = showsDeals ? TRAVEL : 0;
          offset.value = withTiming(showsDeals ? TRAVEL : 0, SETTLING, (finished) => {
            if (finished) scheduleOnRN(report, showsDeals ? 'campaigns' : 'categories');
          });
        }),
    [offset, target, dragStart, report, noteMove, hasPaused],
  );

  const categoriesStyle = useAnimatedStyle(() => ({ transform: [{ translateX: -offset.value }] }));
  const dealsStyle = useAnimatedStyle(() => {
    const revealed = offset.value / TRAVEL;
    return { opacity: revealed * revealed, transform: [{ scale: 0.95 + 0.05 * revealed }] };
  });
  return { swipe, categoriesStyle, dealsStyle };
}
