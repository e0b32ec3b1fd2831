import type { UserIcon } from 'phosphor-react-native/src/icons/User';
import type { Ref } from 'react';
import { StyleSheet, type TextInput, type TextInputProps, View } from 'react-native';
import { growingInput } from '@/platform/growingInput';
import { layout } from '../layout';
import { ROW_ICON_SIZE, useFormStyles } from '../modals/formLook';
import { SmallText } from '../Text';
import { fonts } from '../theme/fonts';
import { useTheme } from '../theme/useTheme';
import { TextField } from './TextField';

export interface PanelFieldProps extends TextInputProps {
  Icon: typeof UserIcon;
  hint?: string;
  invalid?: boolean;
  ref?: Ref<TextInput>;
}

/** A row of a modal's form: an icon and a bare text field, named by its placeholder unless it has a label. */
export function PanelField({ Icon, hint, invalid = false, ...input }: PanelFieldProps) {
  const { colors } = useTheme();
  const { row, divided } = useFormStyles();
  const ink = (usual: string) => (invalid ? colors.negativeColor : usual);
  return (
    <View style={[row, divided]}>
      <Icon size={ROW_ICON_SIZE} color={ink(colors.secondaryText)} />
      <View style={[layout.fill, hint !== undefined && styles.hinted]}>
        <TextField
          aria-label={input.placeholder}
          autoCapitalize="sentences"
          disableFullscreenUI
          placeholderTextColor={ink(colors.inputPlaceholder)}
          selectionColor={colors.primaryUI}
          {...input}
          style={[
            styles.input,
            { color: ink(colors.primaryText), paddingVertical: hint === undefined ? 18 : 2 },
            input.multiline && growingInput,
          ]}
        />
        {hint !== undefined && <SmallText size={13}>{hint}</SmallText>}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  hinted: { paddingVertical: 12 },
  input: { paddingHorizontal: 0, fontFamily: fonts.regular, fontSize: 17 },
});
