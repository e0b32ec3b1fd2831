import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { Touchable, type TouchableProps } from '../buttons/Touchable';
import { layout } from '../layout';
import { Text } from '../Text';
import { useTheme } from '../theme/useTheme';

interface UnderlinedTabProps extends TouchableProps {
  label: string;
  selected: boolean;
  icon?: ReactNode;
  /** Of the label and its line, while selected. */
  color?: string;
}

/** One tab of a strip that marks its choice with a line. Given another `role`, it only looks like a tab. */
export function UnderlinedTab({
  label,
  selected,
  icon,
  color,
  role = 'tab',
  style,
  ...touchable
}: UnderlinedTabProps) {
  const { colors } = useTheme();
  const ink = color ?? colors.primaryText;
  return (
    <Touchable
      {...touchable}
      role={role}
      aria-selected={role === 'tab' ? selected : undefined}
      style={[layout.row, styles.tab, { borderColor: selected ? ink : 'transparent' }, style]}
    >
      {icon}
      <Text weight="medium" color={selected ? ink : 'secondaryText'}>
        {label}
      </Text>
    </Touchable>
  );
}

const styles = StyleSheet.create({
  tab: { minHeight: 44, justifyContent: 'center', gap: 7, borderBottomWidth: 2 },
});
