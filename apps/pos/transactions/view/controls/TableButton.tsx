/*
 * Draws a glass button with a title and an optional icon, and exports its height, radius and fill
 * so that other controls can match it. The colours and the strength of the dimming follow the
 * theme's mode.
 */
import { StyleSheet, View } from 'react-native';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { IconComponent } from './IconButton';

export const CONTROL_HEIGHT = 36;
export const CONTROL_RADIUS = 10;

/**
 * Reads the theme through a hook, so it must be called on each render and never behind a
 * condition.
 */
export function useControlFill(): string {
  const { colors, mode } = useTheme();
  return mode === 'dark' ? 'rgba(255, 255, 255, 0.05)' : colors.inputBackground;
}

interface TableButtonProps {
  title: string;
  onPress(): void;
  disabled?: boolean;
  Icon?: IconComponent;
}

/**
 * The wrapping View does the dimming, which fades glass, icon and title together; GlassButton gets
 * disabled separately to block the press.
 */
export function TableButton({ title, onPress, disabled = false, Icon }: TableButtonProps) {
  const { colors, mode } = useTheme();
  return (
    <View style={disabled && { opacity: mode === 'dark' ? 0.5 : 0.4 }}>
      <GlassButton
        aria-label={title}
        onPress={onPress}
        disabled={disabled}
        height={CONTROL_HEIGHT}
        borderRadius={CONTROL_RADIUS}
        backgroundColor={useControlFill()}
        glassEffect={0.1}
        blurTint="dark"
        angle={-40}
      >
        <View style={[layout.row, styles.content]}>
          {Icon && <Icon size={16} color={colors.iconColor} />}
          <Text size={14} lineHeight={20} weight="medium">
            {title}
          </Text>
        </View>
      </GlassButton>
    </View>
  );
}

const styles = StyleSheet.create({ content: { gap: 7, paddingHorizontal: 12 } });
