import { useRef } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withSpring,
  withTiming,
} from 'react-native-reanimated';

const SCALE_SPRING = { damping: 14, stiffness: 115.2, mass: 0.8 };
const HEIGHT_SPRING = { ...SCALE_SPRING, damping: 15 };
const easing = Easing.inOut(Easing.quad);

/** The glass menu's entrance: the frame fades in, grows to its content's height, and then the rows appear. */
export function useMenuEntrance() {
  const height = useSharedValue(170);
  const opacity = useSharedValue(0);
  const scale = useSharedValue(0.9);
  const rowsOpacity = useSharedValue(0);
  const started = useRef(false);

  function onContentLayout({ nativeEvent }: LayoutChangeEvent) {
    if (nativeEvent.layout.height <= 0) return;
    const growth = withSpring(nativeEvent.layout.height, HEIGHT_SPRING);
    if (started.current) {
      height.value = growth;
      return;
    }
    started.current = true;
    opacity.value = withTiming(1, { duration: 420, easing });
    scale.value = withSpring(1, SCALE_SPRING);
    height.value = withDelay(180, growth);
    rowsOpacity.value = withDelay(240, withTiming(1, { duration: 550, easing }));
  }

  const frameStyle = useAnimatedStyle(() => ({
    height: height.value,
    transform: [{ scale: scale.value }],
  }));
  const fadeStyle = useAnimatedStyle(() => ({ opacity: opacity.value }));
  const rowsStyle = useAnimatedStyle(() => ({ opacity: rowsOpacity.value }));
  return { onContentLayout, frameStyle, fadeStyle, rowsStyle };
}
