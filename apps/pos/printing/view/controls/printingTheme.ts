/*
 * Holds the printing screens' own colours for light and dark mode, and the frame that lists,
 * buttons and choice tiles share. Components read the set for the current mode through
 * `usePrintingTheme` and pass it on to `printingChoiceStyle`.
 */
import type { ViewStyle } from 'react-native';
import { lightWhiteControlStyle } from '@/ui/buttons/whiteControl';
import { darkColors, lightColors, type ThemeMode } from '@/ui/theme/colors';
import { useTheme } from '@/ui/theme/useTheme';

const LIGHT = {
  surface: lightColors.inputBackground,
  border: 'rgba(255,255,255,0.7)',
  selectedBorder: '#0059FF',
  ring: '0px 0px 0px 4px rgba(0,89,255,0.15)',
  divider: 'rgba(255,255,255,0.7)',
  modalDivider: 'rgba(0,0,0,0.05)',
  listDivider: 'rgba(0,0,0,0.05)',
  track: lightColors.mutedIndicator,
  iconSurface: lightColors.subtleSurface,
  link: lightColors.textLink,
  success: lightColors.positiveColor,
  warning: '#855200',
  warningSurface: 'rgba(133,82,0,0.08)',
  whiteControl: lightWhiteControlStyle('light', lightColors.inputBackground),
};

/**
 * Taken from the light set, so a colour added there has to be added to the dark one before the
 * code compiles.
 */
type PrintingTheme = typeof LIGHT;

const DARK: PrintingTheme = {
  surface: 'rgba(255,255,255,0.05)',
  border: 'rgba(255,255,255,0.05)',
  selectedBorder: '#FFFFFF',
  ring: '0px 0px 0px 4px rgba(255,255,255,0.2)',
  divider: darkColors.tabHeaderBorder,
  modalDivider: darkColors.elevatedDivider,
  listDivider: 'rgba(255,255,255,0.05)',
  track: 'rgba(255,255,255,0.2)',
  iconSurface: 'rgba(255,255,255,0.1)',
  link: '#1F91FF',
  success: '#2EC858',
  warning: '#FFB446',
  warningSurface: 'rgba(255,180,70,0.1)',
  whiteControl: undefined,
};

/** The colours that the printing screens have beside the app's. */
export const printingThemes: Record<ThemeMode, PrintingTheme> = { light: LIGHT, dark: DARK };

export const usePrintingTheme = (): PrintingTheme => printingThemes[useTheme().mode];

/** The fill and border of a list, a button or a choice tile. */
export function printingChoiceStyle(theme: PrintingTheme, selected = false): ViewStyle {
  // A selected frame gets its ring in place of the white control's style, never both. In dark mode
  // `whiteControl` is undefined, and spreading that adds nothing.
  const edge = selected
    ? { borderColor: theme.selectedBorder, boxShadow: theme.ring }
    : { borderColor: theme.border, ...theme.whiteControl };
  // `edge` comes last, so whatever it sets wins over the common values.
  return { borderWidth: 1, borderRadius: 10, backgroundColor: theme.surface, ...edge };
}

export const DISABLED = { opacity: 0.45 };
