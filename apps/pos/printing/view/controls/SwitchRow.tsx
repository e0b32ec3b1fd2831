/*
 * Draws a setting as a row with a switch, whose position comes from `value` and is not kept here.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Switch } from '@/ui/inputs/Switch';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useOperations } from './operations';

interface SwitchRowProps {
  /** The switch's name, and the row's text unless it has children. */
  label: string;
  children?: ReactNode;
  value: boolean;
  /** Runs as an operation of the surrounding group. */
  save(value: boolean): unknown;
  disabled?: boolean;
}

/**
 * A string, or the label in its place, fills the row and pushes the switch to the far edge. Other
 * children are drawn as they are and have to take up the width themselves.
 */
export function SwitchRow({ label, children = label, value, save, disabled = false }: SwitchRowProps) {
  const { busy, run } = useOperations();
  return (
    <View style={[layout.row, styles.row]}>
      {typeof children === 'string' ? <Text style={layout.fill}>{children}</Text> : children}
      <Switch
        aria-label={label}
        value={value}
        disabled={busy || disabled}
        onValueChange={(next) => run(() => save(next))}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 50, gap: 12, paddingHorizontal: 14, paddingVertical: 10 },
});
