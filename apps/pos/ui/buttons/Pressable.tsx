import type { Ref } from 'react';
import { type PressableProps, Pressable as ReactNativePressable, type View } from 'react-native';
import { isSlip } from './slip';

/** For a control whose own style shows the press. All others are a `Touchable`. */
export function Pressable({ onPress, ...props }: PressableProps & { ref?: Ref<View> }) {
  return (
    <ReactNativePressable
      onPress={
        onPress && ((press) => isSlip(press, press.currentTarget, props['aria-label']) || onPress(press))
      }
      {...props}
    />
  );
}
