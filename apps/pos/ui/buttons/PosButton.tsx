import { isValidElement, type ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { Text } from '../Text';
import { lightColors } from '../theme/colors';
import { useTheme } from '../theme/useTheme';
import { ButtonRow } from './ButtonRow';
import { GlassButton } from './GlassButton';
import { TinySpinner } from './TinySpinner';

interface PosButtonProps {
  label: string;
  onPress(): void;
  disabled?: boolean;
  busy?: boolean;
  centered?: boolean;
  variant?: 'main' | 'white' | 'colored';
  /** The fill of the white and coloured variants. */
  color?: string;
  textColor?: string;
  icon?: ReactNode;
  /** Shown at the right end: an amount, or an icon. */
  value?: ReactNode;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
}

/** The large action bar. It takes the size its container gives it. */
export function PosButton({
  label,
  onPress,
  disabled = false,
  busy = false,
  centered = false,
  variant = 'main',
  color,
  textColor,
  icon,
  value,
  style,
  accessibilityLabel,
}: PosButtonProps) {
  const { colors } = useTheme();
  const fills = { main: colors.primaryButton, white: color ?? '#FFFFFF', colored: color };
  const ink = textColor ?? (variant === 'white' ? lightColors.primaryButton : colors.onPrimaryButton);
  const text = (content: ReactNode) => (
    <Text weight="semibold" color={ink} numberOfLines={1}>
      {content}
    </Text>
  );
  const trailing = value === undefined || value === null || isValidElement(value) ? value : text(value);

  return (
    <GlassButton
      fill
      // The label stands in, since a centred button shows only its spinner while busy.
      aria-label={accessibilityLabel ?? (centered ? label : undefined)}
      aria-busy={busy}
      onPress={onPress}
      disabled={disabled || busy}
      backgroundColor={fills[variant]}
      borderRadius={12}
      angle={-75}
      glassEffect={0.4}
      blurIntensity={0}
      activeOpacity={0.86}
      style={[{ minWidth: 0 }, style]}
    >
      <ButtonRow padding={18} centered={centered} trailing={trailing}>
        {busy ? <TinySpinner size={24} strokeWidth={2} color={ink} /> : icon}
        {!(centered && busy) && text(label)}
      </ButtonRow>
    </GlassButton>
  );
}
