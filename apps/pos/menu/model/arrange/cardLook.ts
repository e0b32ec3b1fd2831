import { isRecord } from '@/lib/json';
import { type CardSize, cardSpan } from '../cardGridLayout';
import type { ItemCardView } from '../itemCardView';
import type { ItemView } from '../menuViews';
import { emptyPaletteSettings, type PaletteSettings, resolveItemColor } from '../palettes/paletteSettings';
import type { PaletteMode } from '../palettes/spectrum';

/** The part of the cards' look that each device keeps for itself. An item without a size is one cell. */
export type CardLook = { sizes: Record<string, CardSize>; palette: PaletteSettings };

export const PLAIN_LOOK: CardLook = { sizes: {}, palette: emptyPaletteSettings() };

export function parseCardSizes(stored: unknown): CardLook['sizes'] {
  const sizes: CardLook['sizes'] = {};
  for (const [id, size] of Object.entries(isRecord(stored) ? stored : {})) {
    if (isRecord(size))
      sizes[id] = { widthSpan: cardSpan(size.widthSpan), heightSpan: cardSpan(size.heightSpan) };
  }
  return sizes;
}

export function cardOf(item: ItemView, { sizes, palette }: CardLook, mode: PaletteMode): ItemCardView {
  return {
    ...item,
    ...sizes[item.id],
    colorHex: resolveItemColor(item.colorHex, palette.selections[item.id], palette.followTheme, mode),
    lightBorder: palette.lightBorder ?? 'light',
  };
}
