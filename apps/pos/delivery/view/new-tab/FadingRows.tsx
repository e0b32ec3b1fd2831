import type { ReactNode } from 'react';
import Animated, { FadeOut } from 'react-native-reanimated';
import { FADE_OUT_MS, useFadeIn } from '@/ui/modals/formLook';

const DELAY_MS = 100;
const fadingOut = FadeOut.duration(FADE_OUT_MS);

/** Rows that appear once the panel has begun to make room for them. */
export function FadingRows({ children }: { children: ReactNode }) {
  return (
    <Animated.View exiting={fadingOut}>
      <Animated.View style={useFadeIn(DELAY_MS)}>{children}</Animated.View>
    </Animated.View>
  );
}
