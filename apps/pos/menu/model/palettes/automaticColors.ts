import { shuffled } from '@/lib/randomChoice';
import { bauhausSwatches } from './bauhausScheme';
import { rainbowSwatches } from './rainbowScheme';
import {
  easyMatchPalette,
  type PaletteMode,
  pastelPalette,
  type SpectrumSelection,
  type Swatch,
  spectrumGroups,
  spectrumPalettes,
  swatchCardColor,
  swatchHex,
} from './spectrum';

export type ColorScheme = 'easy' | 'monochromatic' | 'gradient' | 'rainbow' | 'bauhaus' | 'pastel';

type ItemColors = ReadonlyMap<string, string | null>;

/** An item without a selection here is left with none. */
export type AutomaticColors = {
  colors: Map<string, string | null>;
  selections: Record<string, SpectrumSelection>;
};

/** Each press of a one-group scheme moves on to the next group. */
const presses = { monochromatic: 0, gradient: 0 };

function dealPalette(
  itemIds: readonly string[],
  palette: readonly string[],
  current: ItemColors,
): AutomaticColors {
  const deck = shuffled(palette);
  const ids = shuffled(itemIds);
  const colorAt = (index: number) => deck[index % deck.length] ?? null;
  const changesNothing = ids.every((id, index) => current.get(id)?.toUpperCase() === colorAt(index));
  const shift = changesNothing ? 1 : 0;
  return { colors: new Map(ids.map((id, index) => [id, colorAt(index + shift)])), selections: {} };
}

function oneGroupSwatches(itemIds: readonly string[], scheme: keyof typeof presses, mode: PaletteMode) {
  const group = spectrumGroups[presses[scheme]++ % spectrumGroups.length] ?? 'Reds';
  const shades = spectrumPalettes[mode][group].length;
  const shadeAt = (index: number) =>
    scheme === 'gradient' ? Math.floor((index * shades) / itemIds.length) : index % shades;
  return new Map(itemIds.map((id, index) => [id, { group, shade: shadeAt(index) }]));
}

function fromSwatches(
  swatches: Map<string, Swatch>,
  mode: PaletteMode,
  colorOf = swatchHex,
): AutomaticColors {
  const entries = [...swatches];
  return {
    colors: new Map(entries.map(([id, swatch]) => [id, colorOf(swatch, mode)])),
    selections: Object.fromEntries(entries.map(([id, swatch]) => [id, { mode, ...swatch }])),
  };
}

/** New colours for a category's cards. `pages` lists each page in reading order; `areas` are in cells. */
export function assignAutomaticItemColors(
  itemIds: readonly string[],
  scheme: ColorScheme,
  mode: PaletteMode = 'dark',
  current: ItemColors = new Map(),
  pages: readonly (readonly string[])[] = [itemIds],
  areas: Record<string, number> = {},
): AutomaticColors {
  const colorsInUse = itemIds.flatMap((id) => current.get(id)?.toUpperCase() || []);
  switch (scheme) {
    case 'easy':
      return dealPalette(itemIds, easyMatchPalette, current);
    case 'pastel':
      return dealPalette(itemIds, pastelPalette, current);
    case 'monochromatic':
    case 'gradient':
      return fromSwatches(oneGroupSwatches(itemIds, scheme, mode), mode);
    case 'rainbow':
      return fromSwatches(rainbowSwatches(itemIds, mode, colorsInUse), mode);
    case 'bauhaus': {
      const swatches = bauhausSwatches(itemIds, mode, colorsInUse, pages, (id) => areas[id] ?? 1);
      return fromSwatches(swatches, mode, swatchCardColor);
    }
  }
}
