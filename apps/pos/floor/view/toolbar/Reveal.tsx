import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import Animated, { Easing, useAnimatedStyle, useDerivedValue, withTiming } from 'react-native-reanimated';
import { useReducedMotion } from '@/ui/useReducedMotion';

const REVEAL = { duration: 240, easing: Easing.out(Easing.cubic) };
const SLIDE = 70;

/** 1 while shown and 0 while not, easing from one to the other. */
export function useRevealProgress(shown: boolean) {
  const jump = useReducedMotion();
  const target = shown ? 1 : 0;
  return useDerivedValue(() => (jump ? target : withTiming(target, REVEAL)));
}

interface RevealProps {
  shown: boolean;
  disabled: boolean;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** A section of the toolbar that slides up out of it, fading, when it has nothing to act on. */
export function Reveal({ shown, disabled, style, children }: RevealProps) {
  const progress = useRevealProgress(shown);
  const motion = useAnimatedStyle(() => ({
    opacity: progress.get(),
    transform: [{ translateY: -SLIDE * (1 - progress.get()) }],
  }));
  return (
    <Animated.View
      aria-hidden={!shown}
      style={[style, motion, { pointerEvents: shown && !disabled ? 'auto' : 'none' }]}
    >
      {children}
    </Animated.View>
  );
}
