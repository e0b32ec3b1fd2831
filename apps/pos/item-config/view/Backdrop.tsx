import { StyleSheet, View } from 'react-native';
import type { SharedValue } from 'react-native-reanimated';
import { Pressable } from '@/ui/buttons/Pressable';
import { layout } from '@/ui/layout';
import { PosModalBackdrop } from '@/ui/modals/PosModalBackdrop';

interface BackdropProps {
  opacity?: SharedValue<number>;
  onPress(): void;
}

/** Dims what lies beneath. Screen readers skip it: every panel has a "Back" of its own. */
export function Backdrop({ opacity, onPress }: BackdropProps) {
  return (
    <View aria-hidden style={StyleSheet.absoluteFill}>
      <PosModalBackdrop opacity={opacity} />
      <Pressable tabIndex={-1} onPress={() => onPress()} style={layout.fill} />
    </View>
  );
}
