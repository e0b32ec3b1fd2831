import type { Icon } from 'phosphor-react-native';
import { StyleSheet } from 'react-native';
import { Switch } from '@/ui/inputs/Switch';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';

const ON = '#2BC65A';

interface SwitchRowProps {
  icon: Icon;
  label: string;
  value: boolean;
  onValueChange(value: boolean): void;
  disabled: boolean;
}

export function SwitchRow({ icon: Glyph, label, ...control }: SwitchRowProps) {
  const { colors } = useTheme();
  return (
    <Switch aria-label={label} color={ON} style={styles.row} {...control}>
      <Glyph size={22} color={colors.iconColor} />
      <Text size={16} style={layout.fill}>
        {label}
      </Text>
    </Switch>
  );
}

const styles = StyleSheet.create({
  row: { height: 58, gap: 12, paddingHorizontal: 6 },
});
