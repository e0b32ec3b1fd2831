import { isRecord } from '@/lib/json';
import {
  type PaletteMode,
  type SpectrumSelection,
  spectrumGroups,
  swatchCardColor,
  swatchHex,
} from './spectrum';

export type LightBorder = 'light' | 'dark';

/** A restaurant's card colour settings, as stored on the device. */
export type PaletteSettings = {
  /** Spectrum colours show the same swatch of the current theme's table. */
  followTheme: boolean;
  /** Missing counts as "light". */
  lightBorder?: LightBorder;
  selections: Record<string, SpectrumSelection>;
};

export function emptyPaletteSettings(): PaletteSettings {
  return { followTheme: false, selections: {} };
}

function readSelection(value: unknown): SpectrumSelection | null {
  if (!isRecord(value)) return null;
  const { mode, shade } = value;
  const group = spectrumGroups.find((name) => name === value.group);
  if (!group || (mode !== 'dark' && mode !== 'light') || typeof shade !== 'number') return null;
  return swatchHex({ group, shade }, mode) ? { mode, group, shade } : null;
}

/** Selections that name no swatch are dropped. */
export function parsePaletteSettings(stored: unknown): PaletteSettings {
  if (!isRecord(stored)) return emptyPaletteSettings();

  const selections: PaletteSettings['selections'] = {};
  for (const [itemId, value] of Object.entries(isRecord(stored.selections) ? stored.selections : {})) {
    const selection = readSelection(value);
    if (selection) selections[itemId] = selection;
  }
  return {
    followTheme: stored.followTheme === true,
    lightBorder: stored.lightBorder === 'dark' ? 'dark' : 'light',
    selections,
  };
}

/** The colour that a card shows. A selection counts only while the stored colour is still its swatch. */
export function resolveItemColor(
  stored: string | null,
  selection: SpectrumSelection | undefined,
  followTheme: boolean,
  mode: PaletteMode,
): string | null {
  if (!selection) return stored;
  const ownColor = swatchCardColor(selection, selection.mode);
  const isCurrent = stored
    ? stored.toUpperCase() === swatchHex(selection, selection.mode)
    : ownColor === null;
  if (!isCurrent) return stored;
  if (followTheme) return swatchCardColor(selection, mode);
  return ownColor === null ? null : stored;
}
