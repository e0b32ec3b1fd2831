import { type ReactNode, useLayoutEffect, useMemo } from 'react';
import { type StyleProp, StyleSheet, useWindowDimensions, type ViewStyle } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { cancelPress } from '@/platform/touches';
import { containTouches } from '../containTouches';
import { useFingerPause } from '../useFingerPause';
import { useStableCallback } from '../useStableCallback';
import { swipeFlight } from './swipeFlight';

interface SwipeDismissToastProps {
  /** What is being shown; a change puts the content back in its place. */
  messageKey: string;
  onDismiss(): void;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

const SPRING_BACK = { damping: 22, stiffness: 240, mass: 1 };
const FLIGHT = { duration: 200, easing: Easing.out(Easing.cubic) };
const CONTAINED = containTouches();

/** Lets its content be swiped away in any direction. */
export function SwipeDismissToast({ messageKey, onDismiss, style, children }: SwipeDismissToastProps) {
  const { width, height } = useWindowDimensions();
  const x = useSharedValue(0);
  const y = useSharedValue(0);
  const opacity = useSharedValue(1);
  const dismissing = useSharedValue(false);
  const { noteMove, hasPaused } = useFingerPause();

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new message is what resets the swipe
  useLayoutEffect(() => {
    x.value = 0;
    y.value = 0;
    opacity.value = 1;
    dismissing.value = false;
  }, [messageKey]);

  const land = useStableCallback((swipedKey: string) => {
    if (swipedKey === messageKey) onDismiss();
  });

  const pan = useMemo(
    () =>
      Gesture.Pan()
        .maxPointers(1)
        .minDistance(10)
        .onStart(() => {
          scheduleOnRN(cancelPress);
          if (dismissing.value) return;
          cancelAnimation(x);
          cancelAnimation(y);
        })
        .onUpdate(({ translationX, translationY }) => {
          if (dismissing.value) return;
          noteMove();
          x.value = translationX;
          y.value = translationY;
        })
        .onEnd((event, succeeded) => {
          if (dismissing.value) return;
          const release = hasPaused() ? { ...event, velocityX: 0, velocityY: 0 } : event;
          const flight = succeeded ? swipeFlight(release, { width, height }) : null;
          if (!flight) {
            x.value = withSpring(0, SPRING_BACK);
            y.value = withSpring(0, SPRING_BACK);
            return;
          }
          dismissing.value = true;
          x.value = withTiming(flight.x, FLIGHT);
          y.value = withTiming(flight.y, FLIGHT);
          opacity.value = withTiming(0, FLIGHT, (finished) => {
            if (finished) scheduleOnRN(land, messageKey);
          });
        }),
    [x, y, opacity, dismissing, width, height, land, messageKey, noteMove, hasPaused],
  );

  const swiped = useAnimatedStyle(() => ({
    opacity: opacity.value,
    transform: [{ translateX: x.value }, { translateY: y.value }],
  }));

  return (
    <GestureDetector gesture={pan}>
      <Animated.View {...CONTAINED} style={[styles.wrapper, style, swiped]}>
        {children}
      </Animated.View>
    </GestureDetector>
  );
}

const styles = StyleSheet.create({
  wrapper: { alignSelf: 'center', flexShrink: 1 },
});
