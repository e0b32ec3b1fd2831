/*
 * Holds the pieces that modifier rows share: the title with its subtitle, the control that shows
 * the choice, and the accessibility role of the row's body. They all work from the row state or
 * plain props and keep nothing themselves, so what a press does is left to the caller's onPress.
 */
import { StyleSheet, View } from 'react-native';
import { Pressable } from '@/ui/buttons/Pressable';
import { Checkbox } from '@/ui/inputs/Checkbox';
import { RadioButton } from '@/ui/inputs/RadioButton';
import { Text } from '@/ui/Text';
import type { ModifierRowState } from '../../../model/editor/modifierRow';
import type { EditorActions } from '../useEditorState';
import { useRowStyles } from './rowStyles';

export type ModifierRowProps = ModifierRowState & { actions: EditorActions };

interface OptionTextProps {
  title: string;
  subtitle: string;
  /**
   * Defaults to two lines; SelectionRow passes 1 because its rows have a fixed height.
   */
  titleLines?: number;
  align?: 'center';
}

export function OptionText({ title, subtitle, titleLines = 2, align }: OptionTextProps) {
  return (
    <View style={styles.text}>
      <Text size={16} weight="medium" align={align} numberOfLines={titleLines}>
        {title}
      </Text>
      <Text size={13} color="secondaryText" align={align} numberOfLines={1}>
        {subtitle}
      </Text>
    </View>
  );
}

interface ChoiceControlProps {
  row: ModifierRowState;
  disabled: boolean;
  onPress(): void;
}

/** The radio button or checkbox. Unlike a tap on the row, it can take a group below its minimum. */
export function ChoiceControl({ row, disabled, onPress }: ChoiceControlProps) {
  // Only 'single' draws a radio button. Every other kind that reaches this control, 'included'
  // among them, is drawn as a checkbox.
  const Mark = row.kind === 'single' ? RadioButton : Checkbox;
  return (
    <Pressable
      role="button"
      aria-label={`Select ${row.option.title}`}
      disabled={disabled}
      onPress={onPress}
      style={useRowStyles().button}
    >
      <Mark selected={row.checked} />
    </Pressable>
  );
}

/** The role and state that a row's body announces. */
export function choiceRole({ kind, checked }: ModifierRowState) {
  // The const assertions keep the roles as literal types, so the result can be spread straight
  // into a Pressable. Kinds other than these two get a plain button role with no checked state.
  if (kind === 'single') return { role: 'radio', 'aria-checked': checked } as const;
  if (kind === 'checkbox') return { role: 'checkbox', 'aria-checked': checked } as const;
  return { role: 'button' } as const;
}

const styles = StyleSheet.create({ text: { flex: 1, gap: 2 } });
