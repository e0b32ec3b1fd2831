/*
 * Holds the look that the header's parts share: its height, a thin divider and a glass button
 * tuned to the theme.
 */
import { View } from 'react-native';
import { GlassButton, type GlassButtonProps } from '@/ui/buttons/GlassButton';
import { useTheme } from '@/ui/theme/useTheme';

export const RESERVATIONS_HEADER_HEIGHT = 65;

export function Divider() {
  return <View style={{ width: 1, height: 30, backgroundColor: useTheme().colors.subtleBorder }} />;
}

/**
 * Props are spread last, so a caller can replace any of these defaults; passing undefined
 * explicitly replaces one too.
 */
export function HeaderButton(props: GlassButtonProps) {
  const isDark = useTheme().mode === 'dark';
  return (
    <GlassButton
      backgroundColor={`rgba(255,255,255,${isDark ? 0.1 : 0.4})`}
      glassEffect={isDark ? 0.4 : 0}
      blurIntensity={0}
      angle={-75}
      {...props}
    />
  );
}
