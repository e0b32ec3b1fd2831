import { useMemo } from 'react';
import { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { ENTRANCE_MS, fading, settling } from './motion';

export type Slide = ReturnType<typeof useSlide>;

/** How a panel comes in over its backdrop. It goes at once: one that slid away would take the next tap with it. */
export function useSlide() {
  /** 0 off screen, 1 in place. */
  const progress = useSharedValue(0);
  const backdropOpacity = useSharedValue(0);

  return useMemo(() => {
    let entered = false;
    return {
      progress,
      backdropOpacity,
      hasEntered: () => entered,
      /** Only the first call counts. */
      enter() {
        if (entered) return;
        entered = true;
        backdropOpacity.value = withTiming(1, fading(ENTRANCE_MS));
        progress.value = withTiming(1, settling(ENTRANCE_MS));
      },
    };
  }, [progress, backdropOpacity]);
}

/** Moves a view in from `offset` below its place; a negative offset is above. */
export function useSlideStyle({ progress }: Slide, offset: number) {
  return useAnimatedStyle(() => ({ transform: [{ translateY: offset * (1 - progress.value) }] }));
}
