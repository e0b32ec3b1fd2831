import type { StyleProp, ViewStyle } from 'react-native';
import { Text } from '../Text';
import { DismissibleError } from './DismissibleError';

interface ErrorTextProps {
  message?: string | null;
  size?: number;
  style?: StyleProp<ViewStyle>;
}

/** An error where it happened, which staff can close. Nothing while there is no message. */
export function ErrorText({ message, size = 14, style }: ErrorTextProps) {
  if (!message) return null;
  return (
    <DismissibleError style={style}>
      <Text role="alert" size={size} color="negativeColor">
        {message}
      </Text>
    </DismissibleError>
  );
}
