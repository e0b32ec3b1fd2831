import type { Ref } from 'react';
import type { StyleProp, TextInput, TextInputProps, ViewStyle } from 'react-native';
import Animated from 'react-native-reanimated';
import { fonts } from '../theme/fonts';
import { themedStyles } from '../theme/themedStyles';
import { useTheme } from '../theme/useTheme';
import { TextField } from './TextField';
import { type InputVariant, useFocusRing } from './useFocusRing';

interface InputProps extends TextInputProps {
  variant?: InputVariant;
  containerStyle?: StyleProp<ViewStyle>;
  storefrontBorderColor?: string;
  ref?: Ref<TextInput>;
}

const STOREFRONT_GREY = '#9CA3AF';

export function Input({
  variant = 'default',
  containerStyle,
  storefrontBorderColor,
  style,
  onFocus,
  onBlur,
  ...field
}: InputProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const focusRing = useFocusRing(variant, storefrontBorderColor);
  const isStorefront = variant === 'storefront';
  const isLocked = isStorefront && field.editable === false;

  return (
    <Animated.View
      style={[
        styles[`${variant}Frame`],
        isStorefront && storefrontBorderColor !== undefined && styles.bordered,
        isLocked && styles.lockedFrame,
        focusRing.style,
        containerStyle,
      ]}
    >
      <TextField
        placeholderTextColor={isStorefront ? STOREFRONT_GREY : colors.inputPlaceholder}
        selectionColor={colors.primaryUI}
        cursorColor={colors.primaryUI}
        underlineColorAndroid="transparent"
        {...field}
        onFocus={(event) => {
          focusRing.animate('focus');
          onFocus?.(event);
        }}
        onBlur={(event) => {
          focusRing.animate('blur');
          onBlur?.(event);
        }}
        style={[
          styles.field,
          styles[`${variant}Field`],
          isLocked && { color: field.multiline ? '#D1D5DB' : STOREFRONT_GREY },
          variant === 'inline' && { textAlignVertical: field.multiline ? 'top' : 'center' },
          style,
        ]}
      />
    </Animated.View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  defaultFrame: { height: 45, borderRadius: 11, borderWidth: 1, backgroundColor: colors.inputBackground },
  storefrontFrame: { height: 35, borderRadius: 8, backgroundColor: '#FFFFFF' },
  inlineFrame: { height: 44 },
  bordered: { borderWidth: 1 },
  lockedFrame: { backgroundColor: '#F3F4F6' },
  field: { flex: 1, paddingVertical: 0, fontFamily: fonts.regular, fontSize: 14, color: colors.primaryText },
  defaultField: { paddingHorizontal: 14 },
  storefrontField: { paddingHorizontal: 10, borderRadius: 8, color: '#111827' },
  inlineField: { paddingHorizontal: 0, includeFontPadding: false },
}));
