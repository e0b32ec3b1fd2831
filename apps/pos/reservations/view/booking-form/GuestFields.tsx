import { ConfettiIcon } from 'phosphor-react-native/src/icons/Confetti';
import { EnvelopeSimpleIcon } from 'phosphor-react-native/src/icons/EnvelopeSimple';
import { NotePencilIcon } from 'phosphor-react-native/src/icons/NotePencil';
import { UserIcon } from 'phosphor-react-native/src/icons/User';
import { WarningIcon } from 'phosphor-react-native/src/icons/Warning';
import { TextInput, type TextInputProps, View } from 'react-native';
import { growingInput } from '@/platform/growingInput';
import { fonts } from '@/ui/theme/fonts';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import type { BookingDraft } from '../../model/bookingDraft';
import { ROW_ICON_SIZE, useFormStyles } from './formLook';

interface Field extends TextInputProps {
  field: 'guest_name' | 'guest_email' | 'allergies' | 'occasion' | 'notes';
  Icon: typeof UserIcon;
}

const FIELDS: Field[] = [
  { field: 'guest_name', Icon: UserIcon, placeholder: 'Enter name' },
  {
    field: 'guest_email',
    Icon: EnvelopeSimpleIcon,
    placeholder: 'Email',
    inputMode: 'email',
    autoCapitalize: 'none',
  },
  { field: 'allergies', Icon: WarningIcon, placeholder: 'Allergies', multiline: true },
  { field: 'occasion', Icon: ConfettiIcon, placeholder: 'Special occasion' },
  { field: 'notes', Icon: NotePencilIcon, placeholder: 'Notes', multiline: true },
];

interface GuestFieldsProps {
  draft: BookingDraft;
  readOnly: boolean;
  onChange(fields: Partial<BookingDraft>): void;
}

export function GuestFields({ draft, readOnly, onChange }: GuestFieldsProps) {
  const { colors } = useTheme();
  const { row, divided } = useFormStyles();
  const styles = useStyles();
  return FIELDS.map(({ field, Icon, ...input }) => (
    <View key={field} style={[row, divided]}>
      <Icon size={ROW_ICON_SIZE} color={colors.secondaryText} />
      <TextInput
        autoCapitalize="sentences"
        {...input}
        aria-label={input.placeholder}
        value={draft[field]}
        onChangeText={(text) => onChange({ [field]: text })}
        readOnly={readOnly}
        disableFullscreenUI
        placeholderTextColor={colors.inputPlaceholder}
        selectionColor={colors.primaryUI}
        style={[styles.input, input.multiline && growingInput]}
      />
    </View>
  ));
}

const useStyles = themedStyles(({ colors }) => ({
  input: {
    flex: 1,
    paddingHorizontal: 0,
    paddingVertical: 18,
    fontFamily: fonts.regular,
    fontSize: 17,
    color: colors.primaryText,
  },
}));
