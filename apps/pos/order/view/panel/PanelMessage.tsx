import type { ReactNode } from 'react';
import { StyleSheet, View, type ViewProps } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';

type PanelMessageProps = ViewProps & { icon: ReactNode; title: string; text: string };

/** What stands in the middle of the panel when there are no lines to show, or they are out of reach. */
export function PanelMessage({ icon, title, text, ...view }: PanelMessageProps) {
  return (
    <View {...view} style={[layout.decoration, layout.centered, styles.message]}>
      {icon}
      <Text size={18} weight="medium" align="center" style={styles.title}>
        {title}
      </Text>
      <Text color="secondaryText" lineHeight={21} align="center">
        {text}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  message: { gap: 6, padding: 20 },
  title: { marginTop: 8 },
});
