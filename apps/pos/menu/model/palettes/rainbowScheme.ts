/*
 * Picks one main swatch for most cards and deals a few accents over the rest, in random places.
 * Main swatches are remembered per mode for as long as the module lives, and only a call that
 * returns colours adds to that memory.
 */
import { groupBy } from '@/lib/collections';
import { randomBelow, randomOf, shuffled } from '@/lib/randomChoice';
import { type PaletteMode, type SpectrumGroup, type Swatch, swatchHex } from './spectrum';

const shadesOf = (group: SpectrumGroup, shades: number[]) => shades.map((shade) => ({ group, shade }));

const RAINBOW_SWATCHES: Swatch[] = [
  ...shadesOf('Reds', [0, 5]),
  ...shadesOf('Yellows', [0, 1, 2]),
  ...shadesOf('Greens', [0, 1, 5, 6, 7]),
  ...shadesOf('Blues', [0, 1, 5, 6, 7]),
];
const REMEMBERED_MAIN_COLORS = 6;
const MAX_ACCENTS = 5;

/**
 * Holds the very objects of RAINBOW_SWATCHES, because includes compares by identity; a copied
 * swatch would never match.
 */
const recentMains: Record<PaletteMode, Swatch[]> = { dark: [], light: [] };

/**
 * On a tie the colour met first wins. An empty list gives undefined, which rules out no swatch.
 */
function mostFrequent(colors: readonly string[]): string | undefined {
  const alike = [...groupBy(colors, (color) => color).values()];
  return alike.sort((a, b) => b.length - a.length)[0]?.[0];
}

/** About seven cards in ten get one main colour, which is none of the recent ones; the rest get accents. */
export function rainbowSwatches(
  itemIds: readonly string[],
  mode: PaletteMode,
  currentColors: readonly string[],
): Map<string, Swatch> {
  const dominant = mostFrequent(currentColors);
  // Six remembered swatches and one dominant colour still leave at least eight of the fifteen.
  const main = randomOf(
    RAINBOW_SWATCHES.filter(
      (swatch) => swatchHex(swatch, mode) !== dominant && !recentMains[mode].includes(swatch),
    ),
  );
  const count = itemIds.length;
  if (!main || count === 0) return new Map();
  recentMains[mode] = [...recentMains[mode], main].slice(-REMEMBERED_MAIN_COLORS);

  const maxAccents = Math.min(MAX_ACCENTS, Math.floor((count - 1) / 2));
  const accentCount = maxAccents === 0 ? 0 : 1 + randomBelow(maxAccents);
  const accents = shuffled(RAINBOW_SWATCHES.filter((swatch) => swatch !== main)).slice(0, accentCount);
  const mainCount = Math.min(count - accentCount, Math.ceil(count * (0.65 + Math.random() * 0.1)));

  // One or two cards get no accents, but there mainCount equals count, so the remainder by zero is
  // never taken.
  const swatchAt = (index: number) => (index < mainCount ? main : accents[(index - mainCount) % accentCount]);
  return new Map(shuffled(itemIds).map((id, index) => [id, swatchAt(index) ?? main]));
}
