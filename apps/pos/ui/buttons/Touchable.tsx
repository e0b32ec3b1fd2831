import type { Ref } from 'react';
import { TouchableOpacity, type TouchableOpacityProps, type View } from 'react-native';

export interface TouchableProps extends TouchableOpacityProps {
  ref?: Ref<View>;
}

/** A button with no look of its own that dims under the finger; `activeOpacity={1}` for no feedback. */
export function Touchable({ disabled = false, ...props }: TouchableProps) {
  return (
    <TouchableOpacity role="button" activeOpacity={0.7} delayPressIn={0} disabled={disabled} {...props} />
  );
}
