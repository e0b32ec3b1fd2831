import type { Ref } from 'react';
import { TouchableOpacity, type TouchableOpacityProps, type View } from 'react-native';
import { isSlip } from './slip';

export interface TouchableProps
  extends Omit<TouchableOpacityProps, 'accessibilityRole' | 'onPress' | 'onLongPress'> {
  role?: 'button' | 'checkbox' | 'link' | 'radio' | 'switch' | 'tab';
  /** Never gets the touch, so a function with parameters of its own can be given as it is. */
  onPress?(): void;
  onLongPress?(): void;
  ref?: Ref<View>;
}

/** A button with no look of its own that dims under the finger; `activeOpacity={1}` for no feedback. */
export function Touchable({
  role = 'button',
  disabled = false,
  onPress,
  onLongPress,
  ...props
}: TouchableProps) {
  return (
    <TouchableOpacity
      // On Android, TouchableOpacity passes on only the older name of this prop.
      accessibilityRole={role}
      activeOpacity={0.7}
      delayPressIn={0}
      disabled={disabled}
      onPress={onPress && ((press) => isSlip(press, press.currentTarget, props['aria-label']) || onPress())}
      onLongPress={onLongPress && (() => onLongPress())}
      {...props}
    />
  );
}
