/*
 * Animates its children in and out with a delay set by their place in line. One shared value
 * drives it all, with 0 for hidden and 1 for in place; a change of `exiting` sends it the other
 * way. The owner must keep the component mounted until onExited, or the exit is cut short.
 */
import { type ReactNode, useEffect } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { useStableCallback } from '@/ui/useStableCallback';

/** The place of Cancel, however many methods are offered. */
export const LAST_IN_LINE = 6;

/**
 * Place 2 enters after 100 ms and leaves after (6 - 2) * 50 = 200 ms. Place 0 leaves last, done
 * 700 ms after the start. Places should stay within 0 to LAST_IN_LINE.
 */
const STAGGER_MS = 50;
const ENTER = { duration: 400, easing: Easing.out(Easing.cubic) };
const EXIT = { duration: 400, easing: Easing.in(Easing.cubic) };

interface StaggeredProps {
  index: number;
  exiting: boolean;
  distance?: number;
  onExited?(): void;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Fades and slides in from the left in its turn, and leaves in the opposite order. */
export function Staggered({ index, exiting, distance = 150, onExited, style, children }: StaggeredProps) {
  const progress = useSharedValue(0);
  // The effect depends on this callback, so one that changed on every render would restart the
  // animation each time.
  const reportExit = useStableCallback(() => onExited?.());

  useEffect(() => {
    if (!exiting) return progress.set(withDelay(index * STAGGER_MS, withTiming(1, ENTER)));
    const leave = withTiming(0, EXIT, (finished) => {
      // An exit that is interrupted ends with `finished` false and reports nothing. The callback
      // runs on the UI thread, hence the hop back to React Native's.
      if (finished) scheduleOnRN(reportExit);
    });
    progress.set(withDelay((LAST_IN_LINE - index) * STAGGER_MS, leave));
  }, [exiting, index, progress, reportExit]);

  // Halfway in, at 0.5 with a distance of 150, the content sits 75 to the left at half opacity.
  const moving = useAnimatedStyle(() => ({
    opacity: progress.get(),
    transform: [{ translateX: (progress.get() - 1) * distance }],
  }));
  return (
    <Animated.View style={[style, moving, { pointerEvents: exiting ? 'none' : 'auto' }]}>
      {children}
    </Animated.View>
  );
}
