import { StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Text } from '../Text';
import { Touchable } from './Touchable';

interface AuthCancelButtonProps {
  onPress(): void;
  disabled?: boolean;
  label?: string;
}

/** "Cancel", pinned to the top-left corner of a full-screen step. */
export function AuthCancelButton({ onPress, disabled = false, label = 'Cancel' }: AuthCancelButtonProps) {
  const insets = useSafeAreaInsets();
  return (
    <Touchable
      aria-label={label}
      activeOpacity={0.65}
      hitSlop={12}
      disabled={disabled}
      onPress={onPress}
      style={[styles.corner, { left: insets.left + 32, top: insets.top + 16 }]}
    >
      <Text weight="medium" color="textLink">
        Cancel
      </Text>
    </Touchable>
  );
}

const styles = StyleSheet.create({ corner: { position: 'absolute', zIndex: 40 } });
