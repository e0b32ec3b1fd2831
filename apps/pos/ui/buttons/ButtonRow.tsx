import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

interface ButtonRowProps {
  padding: number;
  centered: boolean;
  children: ReactNode;
  trailing: ReactNode;
}

/** The inside of a wide button: icon and label at the left, something else at the right. */
export function ButtonRow({ padding, centered, children, trailing }: ButtonRowProps) {
  const justifyContent = centered ? 'center' : 'space-between';
  return (
    <View style={[styles.group, { flexGrow: 1, paddingHorizontal: padding, justifyContent }]}>
      <View style={styles.group}>{children}</View>
      {trailing}
    </View>
  );
}

const styles = StyleSheet.create({
  group: { flexDirection: 'row', alignItems: 'center', flexShrink: 1, gap: 8 },
});
