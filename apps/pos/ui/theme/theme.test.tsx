// @vitest-environment jsdom
import { act, renderHook, waitFor } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { keyValue } from '@/platform/keyValue';
import { ThemeProvider } from './ThemeProvider';
import { useTheme } from './useTheme';
import { withAlpha } from './withAlpha';

/**
 * Must equal the key in `appearanceStorage`, or the prepared values and the clean-up would miss
 * the entry.
 */
const KEY = 'korvel.appearance.v1';

/**
 * Mounts a provider with a new store, which makes a second call stand for a restart.
 */
async function startApp() {
  const { result } = renderHook(useTheme, { wrapper: ThemeProvider });
  // The provider draws no children before the load ends, so the hook has not run yet.
  expect(result.current).toBeNull();
  await waitFor(() => expect(result.current).not.toBeNull());
  return result;
}

afterEach(() => {
  vi.restoreAllMocks();
  // Returned so that Vitest waits for the removal before the next test begins.
  return keyValue.removeItem(KEY);
});

it('keeps the chosen appearance over a restart, and takes one choice at a time', async () => {
  const theme = await startApp();
  const { setPreference } = theme.current;
  // Both calls start before either save ends: 'dark' sets the guard, and 'light' meets it and gets
  // false.
  expect(await act(() => Promise.all([setPreference('dark'), setPreference('light')]))).toEqual([
    true,
    false,
  ]);
  expect(theme.current.mode).toBe('dark');
  // The second provider shares no store with the first, so 'dark' can only have come from storage.
  expect((await startApp()).current).toMatchObject({ mode: 'dark', preference: 'dark' });
});

it('says so when a save fails, and keeps the appearance it had', async () => {
  const theme = await startApp();
  // Rejects a single save, so the retry below goes through.
  vi.spyOn(keyValue, 'setItem').mockRejectedValueOnce(new Error('disk full'));
  expect(await act(() => theme.current.setPreference('dark'))).toBe(false);
  expect(theme.current).toMatchObject({
    mode: 'light',
    savingPreference: false,
    preferenceError: 'Appearance could not be saved. Please try again.',
  });
  await act(() => theme.current.setPreference('dark'));
  expect(theme.current).toMatchObject({ mode: 'dark', preferenceError: null });
});

it('follows the device when the saved choice is unknown or unreadable', async () => {
  // The capital letter makes this an unknown word, which falls back to 'system' without an error.
  await keyValue.setItem(KEY, 'Dark');
  expect((await startApp()).current).toMatchObject({ preference: 'system', preferenceError: null });
  vi.spyOn(keyValue, 'getItem').mockRejectedValueOnce(new Error('corrupt'));
  expect((await startApp()).current.preferenceError).toMatch(/could not be loaded/);
});

// Opacity is held between 0 and 1, so 2 becomes 1 and -1 becomes 0.
it.each([
  ['#3D4158', 0.15, 'rgba(61, 65, 88, 0.15)'],
  ['#fff', 2, 'rgba(255, 255, 255, 1)'],
  ['#FFFFFF', -1, 'rgba(255, 255, 255, 0)'],
  ['rgba(0, 0, 0, 0.5)', 0.2, 'rgba(0, 0, 0, 0.5)'],
  ['red', 0.5, 'red'],
])('withAlpha(%s, %d) is %s', (color, alpha, expected) => {
  expect(withAlpha(color, alpha)).toBe(expected);
});
