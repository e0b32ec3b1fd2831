import { randomOf, shuffled } from '@/lib/randomChoice';
import { type PaletteMode, type Swatch, swatchHex } from './spectrum';

const ACCENT_OPTIONS: Swatch[] = [
  { group: 'Reds', shade: 10 },
  { group: 'Reds', shade: 11 },
  { group: 'Yellows', shade: 1 },
  { group: 'Blues', shade: 10 },
  { group: 'Blues', shade: 11 },
];
const REMEMBERED_COMBINATIONS = 12;

const recentSignatures: Record<PaletteMode, string[]> = { dark: [], light: [] };

/** Every way to take that many options with no two of one group. */
function combinations(options: readonly Swatch[], count: number): Swatch[][] {
  if (count === 0) return [[]];
  return options.flatMap((first, index) => {
    const later = options.slice(index + 1).filter((option) => option.group !== first.group);
    return combinations(later, count - 1).map((rest) => [first, ...rest]);
  });
}

/** Prefers a combination that was not chosen lately and that brings a new colour to the cards. */
export function chooseBauhausAccents(
  count: number,
  mode: PaletteMode,
  usedColors: readonly string[],
): Swatch[] {
  if (count === 0) return [];
  const colorsOf = (combination: Swatch[]) => combination.map((swatch) => swatchHex(swatch, mode) ?? '');
  const signature = (combination: Swatch[]) => colorsOf(combination).sort().join(',');

  const all = combinations(ACCENT_OPTIONS, count);
  const fresh = all.filter((combination) => !recentSignatures[mode].includes(signature(combination)));
  const preferred = fresh.filter((each) => colorsOf(each).some((color) => !usedColors.includes(color)));
  const chosen = randomOf(preferred) ?? randomOf(fresh) ?? randomOf(all) ?? [];

  recentSignatures[mode] = [...recentSignatures[mode], signature(chosen)].slice(-REMEMBERED_COMBINATIONS);
  return shuffled(chosen);
}
