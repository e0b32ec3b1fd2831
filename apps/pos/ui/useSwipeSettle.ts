import { useEffect, useRef, useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import { createTimer } from '@/lib/timer';
import { useStableCallback } from './useStableCallback';

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

/** A drag that ends may still turn into a fling, which then settles in its place. */
const MOMENTUM_WAIT_MS = 180;
/** Android reports no end of a drag that the system takes over, as for its Back gesture or a resting palm. */
const LONGEST_DRAG_MS = 2_000;

/** Scroll handlers that report each swipe once, with the offset at which it came to rest, or null if it was cut short. */
export function useSwipeSettle(
  horizontal: boolean,
  onStart: () => void,
  onRest: (offset: number | null) => void,
) {
  const [timer] = useState(createTimer);
  const swiping = useRef(false);
  useEffect(() => timer.cancel, [timer]);

  const offsetOf = ({ nativeEvent }: ScrollEvent) => nativeEvent.contentOffset[horizontal ? 'x' : 'y'];
  const rest = useStableCallback((offset: number | null) => {
    timer.cancel();
    // Android also reports momentum for scrolls made by code.
    if (!swiping.current) return;
    swiping.current = false;
    onRest(offset);
  });

  function start() {
    timer.start(LONGEST_DRAG_MS, () => rest(null));
    swiping.current = true;
    onStart();
  }

  return {
    onScrollBeginDrag: start,
    onScrollEndDrag(event: ScrollEvent) {
      // The finger has held on for longer after all.
      if (!swiping.current) start();
      const offset = offsetOf(event);
      timer.start(MOMENTUM_WAIT_MS, () => rest(offset));
    },
    onMomentumScrollBegin: timer.cancel,
    onMomentumScrollEnd: (event: ScrollEvent) => rest(offsetOf(event)),
  };
}
