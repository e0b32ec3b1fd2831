import type { StyleProp, ViewStyle } from 'react-native';
import { DismissibleError } from './DismissibleError';
import { Text } from '../Text';

export function InlineError({ message, style }: { message: string; style?: StyleProp<ViewStyle> }) {
  if (!message) return null;
  return (
    <DismissibleError style={style}>
      <Text role="alert" size={14} color="negativeColor">
        {message}
      </Text>
    </DismissibleError>
  );
}
