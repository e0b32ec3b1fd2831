import { useEffect, useRef, useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import { createTimer } from '@/lib/timer';
import { useStableCallback } from './useStableCallback';

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

/** A drag that ends may still turn into a fling, which then settles in its place. */
const MOMENTUM_WAIT_MS = 180;

/** Scroll handlers that report each swipe once, with the offset at which it came to rest. */
export function useSwipeSettle(horizontal: boolean, onStart: () => void, onRest: (offset: number) => void) {
  const [timer] = useState(createTimer);
  const swiping = useRef(false);
  useEffect(() => timer.cancel, [timer]);

  const offsetOf = ({ nativeEvent }: ScrollEvent) => nativeEvent.contentOffset[horizontal ? 'x' : 'y'];
  const rest = useStableCallback((offset: number) => {
    timer.cancel();
    // Android also reports momentum for scrolls made by code.
    if (!swiping.current) return;
    swiping.current = false;
    onRest(offset);
  });

  return {
    onScrollBeginDrag() {
      timer.cancel();
      swiping.current = true;
      onStart();
    },
    onScrollEndDrag(event: ScrollEvent) {
      const offset = offsetOf(event);
      timer.start(MOMENTUM_WAIT_MS, () => rest(offset));
    },
    onMomentumScrollBegin: timer.cancel,
    onMomentumScrollEnd: (event: ScrollEvent) => rest(offsetOf(event)),
  };
}
