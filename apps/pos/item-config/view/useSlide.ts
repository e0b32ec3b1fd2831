import { useMemo } from 'react';
import { type SharedValue, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { ENTRANCE_MS, EXIT_MS, fading, leaving, settling } from './motion';

/** One coming and going of a panel over its backdrop. */
export interface Slide {
  /** 0 off screen, 1 in place. */
  progress: SharedValue<number>;
  backdropOpacity: SharedValue<number>;
  phase(): 'waiting' | 'entered' | 'leaving';
  /** Only the first call counts, and none once the panel is leaving. */
  enter(): void;
  /** Only the first call counts. `then` runs when the panel has gone. */
  leave(then: () => void): void;
}

export function useSlide(): Slide {
  const progress = useSharedValue(0);
  const backdropOpacity = useSharedValue(0);

  return useMemo(() => {
    let phase: ReturnType<Slide['phase']> = 'waiting';
    return {
      progress,
      backdropOpacity,
      phase: () => phase,
      enter() {
        if (phase !== 'waiting') return;
        phase = 'entered';
        backdropOpacity.value = withTiming(1, fading(ENTRANCE_MS));
        progress.value = withTiming(1, settling(ENTRANCE_MS));
      },
      leave(then) {
        if (phase === 'leaving') return;
        phase = 'leaving';
        backdropOpacity.value = withTiming(0, fading(EXIT_MS));
        progress.value = withTiming(0, leaving(EXIT_MS), (finished) => {
          if (finished) scheduleOnRN(then);
        });
      },
    };
  }, [progress, backdropOpacity]);
}

/** Moves a view in from `offset` below its place; a negative offset is above. */
export function useSlideStyle({ progress }: Slide, offset: number) {
  return useAnimatedStyle(() => ({ transform: [{ translateY: offset * (1 - progress.value) }] }));
}
