/*
 * Carries the active theme from a provider to the components below it. The context starts as null,
 * which lets `useTheme` tell that no provider is above and throw, so its callers need no null
 * check.
 */
import { createContext, useContext } from 'react';
import type { AppearancePreference } from './appearanceStorage';
import type { ThemeColors, ThemeMode } from './colors';

export interface ThemeContextValue {
  colors: ThemeColors;
  mode: ThemeMode;
  preference: AppearancePreference;
  /** Answers whether the choice was stored and applied. */
  setPreference(preference: AppearancePreference): Promise<boolean>;
  savingPreference: boolean;
  preferenceError: string | null;
}

export const ThemeContext = createContext<ThemeContextValue | null>(null);

export function useTheme(): ThemeContextValue {
  const theme = useContext(ThemeContext);
  if (!theme) throw new Error('useTheme must be used within ThemeProvider.');
  return theme;
}
