/*
 * Turns a sheet's life into animated styles: it drops in on mount, slides back up on close, and
 * grows to the window's height once expanded. Dropping, dimming and growing run on separate
 * values, so closing does not disturb the growth. The owner has to unmount the sheet in onClosed,
 * since nothing here opens it again.
 */
import { useEffect, useRef } from 'react';
import { Easing, interpolate, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { useGliding } from '@/ui/useGliding';
import { SHEET_RADIUS } from './SheetOutline';

export const SETTLE = Easing.bezier(0.32, 0.72, 0, 1);

const OPEN = { duration: 520, easing: SETTLE };
const CLOSE = { duration: 360, easing: Easing.bezier(0.32, 0, 0.67, 0) };

interface SheetMotion {
  height: number;
  windowHeight: number;
  /** Grown to the whole window. */
  expanded: boolean;
  onClosed(): void;
}

/** A sheet that drops from the top as it appears. */
export function useSheetMotion({ height, windowHeight, expanded, onClosed }: SheetMotion) {
  const dimmed = useSharedValue(0);
  const dropped = useSharedValue(0);
  const grown = useGliding(expanded ? 1 : 0, OPEN);
  // Never reset, so a second press during the slide neither restarts it nor leads to another
  // onClosed.
  const isClosing = useRef(false);

  useEffect(() => {
    dimmed.set(withTiming(1, { ...OPEN, easing: Easing.linear }));
    dropped.set(withTiming(1, OPEN));
  }, [dimmed, dropped]);

  function close() {
    if (isClosing.current) return;
    isClosing.current = true;
    dimmed.set(withTiming(0, { ...CLOSE, easing: Easing.linear }));
    dropped.set(
      withTiming(0, CLOSE, (finished) => {
        if (finished) scheduleOnRN(onClosed);
      }),
    );
  }

  // With dropped at 0 the sheet is a whole window height above its place. Halfway through growing
  // from 600 to 1000, it is 800 high with corners of 12.5.
  return {
    close,
    dimmed,
    slide: useAnimatedStyle(() => ({ transform: [{ translateY: (dropped.get() - 1) * windowHeight }] })),
    growth: useAnimatedStyle(() => ({
      height: interpolate(grown.get(), [0, 1], [height, windowHeight]),
      borderRadius: SHEET_RADIUS * (1 - grown.get()),
    })),
    fadeOut: useAnimatedStyle(() => ({ opacity: 1 - grown.get() })),
    fadeIn: useAnimatedStyle(() => ({ opacity: grown.get() })),
  };
}
