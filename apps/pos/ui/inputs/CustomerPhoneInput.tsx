import { ArrowCircleRightIcon } from 'phosphor-react-native/src/icons/ArrowCircleRight';
import { XCircleIcon } from 'phosphor-react-native/src/icons/XCircle';
import { type RefObject, useRef } from 'react';
import { ActivityIndicator, type TextInput, View } from 'react-native';
import { Touchable } from '../buttons/Touchable';
import { layout } from '../layout';
import { SmallText, Text } from '../Text';
import { fonts } from '../theme/fonts';
import { themedStyles } from '../theme/themedStyles';
import { useTheme } from '../theme/useTheme';
import { CountryFlag } from './CountryFlag';
import { phoneCountry, phoneFromEntry } from './phoneEntry';
import { TextField } from './TextField';

interface CustomerPhoneInputProps {
  /** In international form; "+" alone is the empty entry. */
  phone: string;
  onChange(phone: string): void;
  onContinue(): void;
  busy?: boolean;
  /** The caller has accepted the number; the action then asks to change it. */
  confirmed?: boolean;
  /** Turns off the action only. */
  disabled?: boolean;
  autoFocus?: boolean;
  inputRef?: RefObject<TextInput | null>;
  actionLabel?: string;
}

const FLAG = { width: 30, height: 22.5 };
const NUMBER_SIZE = 25;

export function CustomerPhoneInput({
  phone,
  onChange,
  onContinue,
  busy = false,
  confirmed = false,
  disabled = false,
  autoFocus = true,
  inputRef,
  actionLabel = 'Continue',
}: CustomerPhoneInputProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const ownRef = useRef<TextInput>(null);
  const field = inputRef ?? ownRef;
  const takesFocus = autoFocus && !confirmed;
  const blocked = busy || disabled;
  const ActionIcon = confirmed ? XCircleIcon : ArrowCircleRightIcon;

  return (
    <View style={styles.block}>
      <SmallText size={13}>Enter phone number</SmallText>
      <View style={[layout.row, styles.parts]}>
        <View style={[layout.centered, styles.flag]}>
          <CountryFlag {...FLAG} code={phoneCountry(phone)} fallbackColor={colors.primaryText} />
          <View style={[layout.decoration, styles.flagRim]} />
        </View>
        <View style={[layout.row, layout.fill]}>
          <Text size={NUMBER_SIZE} weight="medium">
            +
          </Text>
          <TextField
            ref={field}
            aria-label="Customer phone number including country code"
            value={phone.replace(/^\+/, '')}
            onChangeText={(text) => onChange(phoneFromEntry(text))}
            onSubmitEditing={() => !blocked && onContinue()}
            autoFocus={takesFocus}
            // In a modal window Android drops a focus request made before the field is laid out.
            onLayout={() => takesFocus && field.current?.focus()}
            editable={!busy && !confirmed}
            maxLength={25}
            inputMode="tel"
            autoComplete="tel"
            enterKeyHint="next"
            disableFullscreenUI
            selectionColor={colors.primaryUI}
            underlineColorAndroid="transparent"
            style={styles.field}
          />
        </View>
        <Touchable
          aria-label={actionLabel}
          disabled={blocked}
          hitSlop={10}
          onPress={onContinue}
          style={[layout.centered, styles.action]}
        >
          {busy ? (
            <ActivityIndicator color={colors.primaryText} />
          ) : (
            <ActionIcon size={30} color={colors.secondaryText} />
          )}
        </Touchable>
      </View>
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  block: { height: 90, paddingHorizontal: 22, justifyContent: 'center', gap: 8 },
  parts: { gap: 12 },
  flag: { ...FLAG, borderRadius: 5, overflow: 'hidden' },
  flagRim: { borderRadius: 5, borderWidth: 1, borderColor: 'rgba(255,255,255,0.2)' },
  field: {
    flex: 1,
    minWidth: 0,
    padding: 0,
    fontFamily: fonts.medium,
    fontSize: NUMBER_SIZE,
    color: colors.primaryText,
  },
  action: { width: 30, height: 30 },
}));
