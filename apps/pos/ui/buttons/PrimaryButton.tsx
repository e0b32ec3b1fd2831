import { ArrowRightIcon } from 'phosphor-react-native/src/icons/ArrowRight';
import type { ReactNode } from 'react';
import { Text } from '../Text';
import { useTheme } from '../theme/useTheme';
import { ButtonRow } from './ButtonRow';
import { GlassButton } from './GlassButton';

interface PrimaryButtonProps {
  label: string;
  onPress(): void;
  disabled?: boolean;
  leftContent?: ReactNode;
  /** Takes the arrow's place. */
  rightContent?: ReactNode;
  showArrow?: boolean;
  centered?: boolean;
  fontSize?: number;
}

const FULL_WIDTH = { width: '100%' } as const;

/** The wide call to action of a form. */
export function PrimaryButton({
  label,
  onPress,
  disabled,
  leftContent,
  rightContent,
  showArrow = true,
  centered = false,
  fontSize = 14,
}: PrimaryButtonProps) {
  const { colors } = useTheme();
  const arrow = showArrow && <ArrowRightIcon size={16} color={colors.onPrimaryButton} />;
  return (
    <GlassButton
      aria-label={label}
      onPress={onPress}
      disabled={disabled}
      height={45}
      borderRadius={11}
      activeOpacity={0.8}
      angle={-78.75}
      glassEffect={0.4}
      style={FULL_WIDTH}
    >
      <ButtonRow padding={14} centered={centered} trailing={rightContent ?? arrow}>
        {leftContent}
        <Text size={fontSize} weight="medium" color="onPrimaryButton" numberOfLines={1}>
          {label}
        </Text>
      </ButtonRow>
    </GlassButton>
  );
}
