import type { Ref } from 'react';
import { type StyleProp, TextInput, type TextInputProps, type ViewStyle } from 'react-native';
import Animated, {
  Easing,
  interpolateColor,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { fonts } from '../theme/fonts';
import { themedStyles } from '../theme/themedStyles';
import { useTheme } from '../theme/useTheme';
import { ring } from './ring';

type Variant = 'default' | 'storefront' | 'inline';

interface InputProps extends TextInputProps {
  variant?: Variant;
  containerStyle?: StyleProp<ViewStyle>;
  storefrontBorderColor?: string;
  ref?: Ref<TextInput>;
}

const RING_WIDTH = 4;
const STOREFRONT_GREY = '#9CA3AF';
const STOREFRONT_TIMING = { duration: 150, easing: Easing.bezier(0.4, 0, 0.2, 1) };
const TIMINGS = {
  default: {
    focus: { duration: 180, easing: Easing.out(Easing.cubic) },
    blur: { duration: 140, easing: Easing.out(Easing.cubic) },
  },
  storefront: { focus: STOREFRONT_TIMING, blur: STOREFRONT_TIMING },
};

function useFocusRing(variant: Variant, storefrontBorderColor: string | undefined) {
  const { inputBorder, inputFocusBorder, inputFocusRing } = useTheme().colors;
  const progress = useSharedValue(0);
  const ownBorder = variant === 'storefront' ? storefrontBorderColor : undefined;

  const style = useAnimatedStyle(() => {
    if (variant === 'inline') return {};
    const borderColor = interpolateColor(
      progress.value,
      [0, 1],
      [ownBorder ?? inputBorder, inputFocusBorder],
    );
    const halo = ring(RING_WIDTH * progress.value, inputFocusRing);
    if (variant === 'default') return { borderColor, boxShadow: halo };
    if (!ownBorder) return { boxShadow: `${halo}, ${ring(1, borderColor)}` };
    const dropAlpha = (0.05 * (1 - progress.value)).toFixed(4);
    return { borderColor, boxShadow: `${halo}, 0px 2px 4px rgba(27,33,88,${dropAlpha})` };
  });

  const animate = (event: 'focus' | 'blur') => {
    if (variant !== 'inline') progress.value = withTiming(event === 'focus' ? 1 : 0, TIMINGS[variant][event]);
  };
  return { style, animate };
}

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
      <TextInput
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
