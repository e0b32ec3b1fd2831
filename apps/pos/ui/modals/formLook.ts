import { useEffect } from 'react';
import { useAnimatedStyle, useSharedValue, withDelay, withTiming } from 'react-native-reanimated';
import { themedStyles } from '../theme/themedStyles';

export const FADE_OUT_MS = 180;
export const ROW_ICON_SIZE = 22;
export const SIDE_PADDING = 22;
const FADE_IN_MS = 220;

export function useFadeIn(delayMs = 0) {
  const opacity = useSharedValue(0);
  useEffect(
    () => opacity.set(withDelay(delayMs, withTiming(1, { duration: FADE_IN_MS }))),
    [opacity, delayMs],
  );
  return useAnimatedStyle(() => ({ opacity: opacity.get() }));
}

export const useFormStyles = themedStyles(({ colors }) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 60,
    paddingHorizontal: SIDE_PADDING,
    gap: 14,
  },
  divided: { borderTopWidth: 1, borderTopColor: colors.actionDivider },
}));
