import { useMemo } from 'react';
import type { ViewProps } from 'react-native';
import Animated, { type EasingFunctionFactory, Keyframe, useAnimatedStyle } from 'react-native-reanimated';
import { useGliding } from './useGliding';

export interface RisingMotion {
  distance: number;
  fades: boolean;
  enter: { duration: number; easing: EasingFunctionFactory };
  exit: { duration: number; easing: EasingFunctionFactory };
}

/** Rises into place when it appears and sinks when it goes. Both follow the reduced-motion setting. */
export function RisingView({ motion, style, ...props }: ViewProps & { motion: RisingMotion }) {
  const { distance, fades, enter, exit } = motion;
  // Not an `entering` keyframe, which in the browser pins the view to its first size.
  const progress = useGliding(1, enter, 0);
  const rising = useAnimatedStyle(() => ({
    opacity: fades ? progress.get() : 1,
    transform: [{ translateY: (1 - progress.get()) * distance }],
  }));
  const sinking = useMemo(
    () =>
      new Keyframe({
        0: { opacity: 1, transform: [{ translateY: 0 }] },
        100: { opacity: fades ? 0 : 1, transform: [{ translateY: distance }], easing: exit.easing },
      }).duration(exit.duration),
    [distance, fades, exit],
  );
  return <Animated.View exiting={sinking} style={[style, rising]} {...props} />;
}
