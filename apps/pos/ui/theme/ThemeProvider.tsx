/*
 * Supplies the theme to everything below it through `ThemeContext`. One provider creates an
 * appearance store, loads it once mounted and redraws as it changes; the other takes its mode from
 * the caller and cannot be changed from within. Both end in `Themed`, which also lays the children
 * out in a filling view.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { useColorScheme, View } from 'react-native';
import { useStore } from '@/lib/useStore';
import { FollowReducedMotion } from '../FollowReducedMotion';
import { layout } from '../layout';
import { createAppearanceStore } from './appearanceStore';
import { colors, type ThemeMode } from './colors';
import { ThemeContext, type ThemeContextValue } from './useTheme';

/** Draws nothing until the saved appearance is read, so the app never flashes in the wrong mode. */
export function ThemeProvider({ children }: { children: ReactNode }) {
  // The function is passed, not called here, so the provider keeps the one store it got when it
  // mounted.
  const [appearance] = useState(createAppearanceStore);
  const { ready, preference, savingPreference, preferenceError } = useStore(appearance);
  // `useColorScheme` can also answer null, which counts as light.
  const deviceMode = useColorScheme() === 'dark' ? 'dark' : 'light';
  const mode = preference === 'system' ? deviceMode : preference;

  useEffect(() => void appearance.load(), [appearance]);

  // Keeps its identity while nothing in it changes, as a new object would redraw each component
  // that reads the context.
  const theme = useMemo<ThemeContextValue>(
    () => ({
      colors: colors[mode],
      mode,
      preference,
      setPreference: appearance.setPreference,
      savingPreference,
      preferenceError,
    }),
    [appearance, mode, preference, savingPreference, preferenceError],
  );

  if (!ready) return null;
  return (
    <Themed theme={theme}>
      <FollowReducedMotion />
      {children}
    </Themed>
  );
}

/** For a root that has no appearance of its own, such as the customer display. */
export function StaticThemeProvider({ mode, children }: { mode: ThemeMode; children: ReactNode }) {
  const theme = useMemo<ThemeContextValue>(
    () => ({
      colors: colors[mode],
      mode,
      preference: mode,
      // Refuses every choice, since the mode belongs to the caller.
      setPreference: async () => false,
      savingPreference: false,
      preferenceError: null,
    }),
    [mode],
  );
  return <Themed theme={theme}>{children}</Themed>;
}

function Themed({ theme, children }: { theme: ThemeContextValue; children: ReactNode }) {
  return (
    <ThemeContext value={theme}>
      <View style={layout.fill}>{children}</View>
    </ThemeContext>
  );
}
