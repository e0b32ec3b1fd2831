import { sumBy } from '@/lib/collections';
import { randomBelow, weightedRandomOf } from '@/lib/randomChoice';
import { chooseBauhausAccents } from './bauhausAccents';
import { NEUTRAL_SWATCHES, type PaletteMode, type Swatch, swatchHex } from './spectrum';

const CONTRAST_SWATCH: Swatch = { group: 'Grays', shade: 7 };
const SMALLEST_PAGE_WITH_CONTRAST = 3;

type Page = readonly string[];
type AreaOf = (itemId: string) => number;

/** The neutral that fewer cards have now, so that a second press looks different. */
function chooseBase(mode: PaletteMode, currentColors: readonly string[]): Swatch {
  const [first, second] = NEUTRAL_SWATCHES;
  const uses = (swatch: Swatch) => currentColors.filter((color) => color === swatchHex(swatch, mode)).length;
  if (uses(first) === uses(second)) return Math.random() < 0.5 ? first : second;
  return uses(first) < uses(second) ? first : second;
}

/** Every page keeps a base card, and a contrast card where it has room. */
const accentRoom = (page: Page) =>
  Math.max(0, page.length - (page.length >= SMALLEST_PAGE_WITH_CONTRAST ? 2 : 1));

/** Red and blue cards alternate between the pure shade and the chosen variant, across all pages. */
function accentPainter(accent: Swatch): () => Swatch {
  let painted = 0;
  return () => (accent.group !== 'Yellows' && painted++ % 2 === 0 ? { ...accent, shade: 0 } : accent);
}

/** One run of neighbouring cards per accent, spread round the page; larger cards are likelier. */
function accentRuns(page: Page, runCount: number, areaOf: AreaOf): string[][] {
  const share = Math.round(page.length * (0.55 + Math.random() * 0.1));
  const accentCards = Math.min(accentRoom(page), Math.max(runCount, share));
  const offset = randomBelow(page.length);
  const ring = [...page.slice(offset), ...page.slice(0, offset)];
  const boundary = (index: number) => Math.floor((index * page.length) / runCount);

  return Array.from({ length: runCount }, (_, index) => {
    const segment = ring.slice(boundary(index), boundary(index + 1));
    const length = Math.floor(accentCards / runCount) + (index < accentCards % runCount ? 1 : 0);
    const starts = Math.max(1, segment.length - length + 1);
    const runs = Array.from({ length: starts }, (_, start) => segment.slice(start, start + length));
    return weightedRandomOf(runs, (run) => sumBy(run, (id) => areaOf(id) ** 2)) ?? [];
  });
}

/** Neutral cards with a few primary accents and, on each page, one small contrast card. */
export function bauhausSwatches(
  itemIds: readonly string[],
  mode: PaletteMode,
  currentColors: readonly string[],
  pages: readonly Page[],
  areaOf: AreaOf,
): Map<string, Swatch> {
  const base = chooseBase(mode, currentColors);
  const accentCount = Math.min(Math.random() < 0.7 ? 2 : 3, Math.max(0, ...pages.map(accentRoom)));
  const painters = chooseBauhausAccents(accentCount, mode, currentColors).map(accentPainter);
  const swatches = new Map(itemIds.map((id) => [id, base]));

  for (const page of pages) {
    const runs = accentRuns(page, Math.min(accentRoom(page), painters.length), areaOf);
    painters.forEach((nextSwatch, index) => {
      for (const id of runs[index] ?? []) swatches.set(id, nextSwatch());
    });
    if (page.length < SMALLEST_PAGE_WITH_CONTRAST) continue;

    const plainCards = page.filter((id) => swatches.get(id) === base);
    const contrastCard = weightedRandomOf(plainCards, (id) => 1 / areaOf(id));
    if (contrastCard) swatches.set(contrastCard, CONTRAST_SWATCH);
  }
  return swatches;
}
