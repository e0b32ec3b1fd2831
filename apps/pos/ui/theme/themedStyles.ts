import { StyleSheet } from 'react-native';
import { colors, type ThemeColors, type ThemeMode } from './colors';
import { useTheme } from './useTheme';

interface StyleTheme {
  colors: ThemeColors;
  mode: ThemeMode;
  dark: boolean;
}

/**
 * Makes a hook that answers the style sheet of the active mode. Each mode's sheet is built once:
 *
 *     const useStyles = themedStyles(({ colors }) => ({ row: { borderColor: colors.subtleBorder } }));
 */
export function themedStyles<Styles extends StyleSheet.NamedStyles<Styles>>(
  build: (theme: StyleTheme) => Styles,
): () => Styles {
  const sheets: Partial<Record<ThemeMode, Styles>> = {};
  return function useStyles() {
    const { mode } = useTheme();
    sheets[mode] ??= StyleSheet.create<Styles>(build({ colors: colors[mode], mode, dark: mode === 'dark' }));
    return sheets[mode];
  };
}
