/*
 * Reads and writes the appearance choice under a single key, and turns whatever was stored back
 * into a known choice or null.
 */
import { keyValue } from '@/platform/keyValue';
import type { ThemeMode } from './colors';

export type AppearancePreference = ThemeMode | 'system';

const APPEARANCE_STORAGE_KEY = 'korvel.appearance.v1';

/**
 * The match is exact, so 'Dark' gives null, just as a missing entry does.
 */
function parseAppearance(stored: unknown): AppearancePreference | null {
  return stored === 'light' || stored === 'dark' || stored === 'system' ? stored : null;
}

export async function loadAppearance(): Promise<AppearancePreference | null> {
  return parseAppearance(await keyValue.getItem(APPEARANCE_STORAGE_KEY));
}

export function saveAppearance(preference: AppearancePreference): Promise<void> {
  return keyValue.setItem(APPEARANCE_STORAGE_KEY, preference);
}
