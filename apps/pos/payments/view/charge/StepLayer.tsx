/*
 * Fades a step in over the whole screen and, once told it is leaving, out again. The owner keeps
 * it mounted until onGone and then takes it away. Its opaque background hides the method panel
 * below.
 */
import { type ReactNode, useEffect } from 'react';
import { StyleSheet } from 'react-native';
import Animated, { Easing, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { useTheme } from '@/ui/theme/useTheme';
import { useStableCallback } from '@/ui/useStableCallback';

const FADE = { duration: 400, easing: Easing.inOut(Easing.cubic) };

/** Carries the cash, tip and confirmation steps over the method panel. */
export function StepLayer({
  leaving,
  onGone,
  children,
}: {
  leaving: boolean;
  onGone(): void;
  children: ReactNode;
}) {
  const backgroundColor = useTheme().colors.background;
  // Starts hidden, so each mount fades in. Going from cash to tip keeps the same layer mounted and
  // just swaps its children, without a new fade.
  const opacity = useSharedValue(0);
  const reportGone = useStableCallback(onGone);

  useEffect(() => {
    opacity.set(
      withTiming(leaving ? 0 : 1, FADE, (finished) => {
        // The fade-in finishes too, so `leaving` is needed to report only the way out. A fade that
        // was cut off reports nothing.
        if (finished && leaving) scheduleOnRN(reportGone);
      }),
    );
  }, [leaving, opacity, reportGone]);

  const fading = useAnimatedStyle(() => ({ opacity: opacity.get() }));
  return (
    <Animated.View
      style={[StyleSheet.absoluteFill, { backgroundColor, pointerEvents: leaving ? 'none' : 'auto' }, fading]}
    >
      {children}
    </Animated.View>
  );
}
