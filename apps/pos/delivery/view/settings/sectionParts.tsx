import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { Switch } from '@/ui/inputs/Switch';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import type { HeldSettings, SettingsEditor } from '../../data/settingsEditor';

export interface SectionProps extends HeldSettings {
  editor: SettingsEditor;
  /** A save is running. */
  disabled: boolean;
}

/** Too narrow for two controls side by side. */
export const useIsNarrow = (): boolean => useWindowDimensions().width < 600;

export function Note({ children }: { children: string }) {
  return <SmallText lineHeight={20}>{children}</SmallText>;
}

export function Caption({ title, note }: { title: string; note?: string }) {
  return (
    <View style={[layout.shrink, styles.caption]}>
      <Text weight="medium">{title}</Text>
      {note !== undefined && <Note>{note}</Note>}
    </View>
  );
}

interface SwitchRowProps {
  title: string;
  note?: string;
  value?: boolean;
  onChange(value: boolean): void;
  disabled: boolean;
}

export function SwitchRow({ title, note, value = false, onChange, disabled }: SwitchRowProps) {
  return (
    <View style={sectionStyles.spread}>
      <Caption title={title} note={note} />
      <Switch aria-label={title} value={value} onValueChange={onChange} disabled={disabled} />
    </View>
  );
}

const styles = StyleSheet.create({
  caption: { gap: 4 },
});

export const sectionStyles = StyleSheet.create({
  stack: { gap: 24 },
  block: { gap: 10 },
  spread: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 24,
    minHeight: 44,
  },
});
