import type { StyleProp, ViewStyle } from 'react-native';
import { Text } from '../Text';
import { DismissibleError } from './DismissibleError';

export function InlineError({ message, style }: { message?: string | null; style?: StyleProp<ViewStyle> }) {
  if (!message) return null;
  return (
    <DismissibleError style={style}>
      <Text role="alert" size={14} color="negativeColor">
        {message}
      </Text>
    </DismissibleError>
  );
}
