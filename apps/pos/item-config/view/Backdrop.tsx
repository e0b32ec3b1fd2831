import { Pressable, StyleSheet } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { layout } from '@/ui/layout';
import { PosModalBackdrop } from '@/ui/modals/PosModalBackdrop';

interface BackdropProps {
  opacity?: SharedValue<number>;
  onPress(): void;
}

/** Dims what lies beneath. Screen readers skip it: every panel has a "Back" of its own. */
export function Backdrop({ opacity, onPress }: BackdropProps) {
  const fade = useAnimatedStyle(() => ({ opacity: opacity?.value ?? 1 }));
  return (
    <Animated.View aria-hidden style={[StyleSheet.absoluteFill, fade]}>
      <PosModalBackdrop />
      <Pressable tabIndex={-1} onPress={() => onPress()} style={layout.fill} />
    </Animated.View>
  );
}
