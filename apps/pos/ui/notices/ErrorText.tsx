import type { StyleProp, ViewStyle } from 'react-native';
import { Text } from '../Text';
import { DismissibleError } from './DismissibleError';

/** An error where it happened, which staff can close. Nothing while there is no message. */
export function ErrorText({ message, style }: { message?: string | null; style?: StyleProp<ViewStyle> }) {
  if (!message) return null;
  return (
    <DismissibleError style={style}>
      <Text role="alert" size={14} color="negativeColor">
        {message}
      </Text>
    </DismissibleError>
  );
}
