import { isBrightColor } from '@/lib/colorBrightness';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { CardSize } from './cardGridLayout';
import type { ItemView } from './menuViews';
import type { LightBorder } from './palettes/paletteSettings';

/** What a running deal shows on a card. */
export type CardOffer = { dealLabel?: string; discountedPriceMinor?: number };

/** Stands for a deal that has no picture. */
export type DealIcon = 'sale' | 'ticket' | 'gift' | 'delivery';

/** One card of the grid. It is redrawn only when the record is another one. */
export type ItemCardView = ItemView & Partial<CardSize> & CardOffer & { lightBorder: LightBorder };

export type CardTextColors = { primary: string; secondary: string };

export function textColorsForBackground(hex: string): CardTextColors {
  return isBrightColor(hex)
    ? { primary: '#172033', secondary: 'rgba(23, 32, 51, 0.65)' }
    : { primary: '#FFFFFF', secondary: 'rgba(255, 255, 255, 0.72)' };
}

/** The colour in capitals, or null for anything but "#" and six hex digits. */
export function cardColor(colorHex: string | null): string | null {
  return colorHex && /^#[0-9a-f]{6}$/i.test(colorHex) ? colorHex.toUpperCase() : null;
}

function availabilityOrDeal({ status, dealLabel }: ItemCardView): string | undefined {
  if (status === 'out_of_stock') return 'out of stock';
  return status === 'active' ? dealLabel : 'unavailable';
}

/** The card as a screen reader says it: "Burger, from £9.50". */
export function cardLabel(card: ItemCardView, currency: string): string {
  const price = formatMinorCurrency(card.discountedPriceMinor ?? card.priceMinor, currency);
  return [
    card.title,
    card.hasVariablePricing ? `from ${price}` : price,
    card.discountedPriceMinor !== undefined && `originally ${formatMinorCurrency(card.priceMinor, currency)}`,
    availabilityOrDeal(card),
  ]
    .filter(Boolean)
    .join(', ');
}
