import { XIcon } from 'phosphor-react-native/src/icons/X';
import { type ReactNode, useState } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Touchable } from '../buttons/Touchable';
import { layout } from '../layout';
import { useTheme } from '../theme/useTheme';
import { flattenedText } from './flattenedText';

interface DismissibleErrorProps {
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
  onDismiss?(): void;
}

/** An inline error with a close button. Once closed it stays away until its text changes. */
export function DismissibleError({ children, style, onDismiss }: DismissibleErrorProps) {
  const { colors } = useTheme();
  const [closedText, setClosedText] = useState<string | null>(null);
  const text = flattenedText(children);
  if (text === closedText) return null;
  return (
    <View style={[layout.row, styles.row, style]}>
      <View style={styles.content}>{children}</View>
      <Touchable
        aria-label="Dismiss message"
        onPress={() => {
          setClosedText(text);
          onDismiss?.();
        }}
        style={[layout.centered, styles.close]}
      >
        <XIcon size={18} color={colors.secondaryText} />
      </Touchable>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { alignSelf: 'stretch', flexShrink: 1 },
  content: { flexGrow: 1, flexShrink: 1 },
  close: { minWidth: 44, minHeight: 44 },
});
