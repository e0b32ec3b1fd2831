import { StyleSheet, View } from 'react-native';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { Touchable } from '@/ui/buttons/Touchable';
import { Switch } from '@/ui/inputs/Switch';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';

interface SettingSwitchProps {
  label: string;
  value: boolean;
  onChange(value: boolean): void;
  disabled: boolean;
  /** Given while the value is being read: a spinner with this name stands in for the switch. */
  loadingLabel?: string;
}

/** A switch whose label can be tapped too. */
export function SettingSwitch({ label, value, onChange, disabled, loadingLabel }: SettingSwitchProps) {
  const { colors } = useTheme();
  return (
    <View style={[layout.row, styles.row]}>
      {loadingLabel ? (
        <View role="progressbar" aria-label={loadingLabel}>
          <TinySpinner color={colors.loadingIndicator} />
        </View>
      ) : (
        <Switch aria-label={label} value={value} onValueChange={onChange} disabled={disabled} />
      )}
      <Touchable
        role="switch"
        aria-checked={value}
        disabled={disabled}
        onPress={() => onChange(!value)}
        style={layout.shrink}
      >
        <Text weight="medium">{label}</Text>
      </Touchable>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 48, gap: 14 },
});
