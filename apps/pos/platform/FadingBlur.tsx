import type { ComponentProps } from 'react';
import { StyleSheet } from 'react-native';
import Animated from 'react-native-reanimated';
import { BlurView, type Frosting } from './blur';

export interface FadingBlurProps extends Frosting {
  /** Places the blur, and may fade it. */
  style: ComponentProps<typeof Animated.View>['style'];
}

/** A blur whose style can be animated. */
export function FadingBlur({ style, ...frosting }: FadingBlurProps) {
  return (
    <Animated.View style={style}>
      <BlurView {...frosting} style={StyleSheet.absoluteFill} />
    </Animated.View>
  );
}
