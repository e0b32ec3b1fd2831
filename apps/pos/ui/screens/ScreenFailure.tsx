/*
 * Fills the place of a screen that failed with a centred alert and a button; it holds no state and
 * leaves the retry to `onRetry`.
 */
import { StyleSheet, View } from 'react-native';
import { Action } from '../buttons/Action';
import { layout } from '../layout';
import { Text } from '../Text';

export function ScreenFailure({ onRetry }: { onRetry(): void }) {
  return (
    <View style={[layout.fill, layout.centered, styles.failure]}>
      <Text role="alert" color="secondaryText">
        This screen could not be opened.
      </Text>
      <Action label="Try again" onPress={onRetry} />
    </View>
  );
}

const styles = StyleSheet.create({ failure: { gap: 16 } });
