import type { Ref } from 'react';
import { TouchableOpacity, type TouchableOpacityProps, type View } from 'react-native';

export interface TouchableProps extends Omit<TouchableOpacityProps, 'accessibilityRole'> {
  role?: 'button' | 'checkbox' | 'link' | 'radio' | 'switch' | 'tab';
  ref?: Ref<View>;
}

/** A button with no look of its own that dims under the finger; `activeOpacity={1}` for no feedback. */
export function Touchable({ role = 'button', disabled = false, ...props }: TouchableProps) {
  return (
    <TouchableOpacity
      // On Android, TouchableOpacity passes on only the older name of this prop.
      accessibilityRole={role}
      activeOpacity={0.7}
      delayPressIn={0}
      disabled={disabled}
      {...props}
    />
  );
}
