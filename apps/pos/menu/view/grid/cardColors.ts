import { colors, type ThemeMode } from '@/ui/theme/colors';
import { withAlpha } from '@/ui/theme/withAlpha';
import {
  type CardTextColors,
  cardColor,
  type ItemCardView,
  textColorsForBackground,
} from '../../model/itemCardView';
import { isPastelColor } from '../../model/palettes/spectrum';

const WHITE = '#FFFFFF';
const PASTEL_BEVEL = 0.35;

/** White is frosted glass rather than paint. */
export function cardBackground({ colorHex }: ItemCardView, mode: ThemeMode): string {
  const color = cardColor(colorHex);
  if (mode === 'light') {
    return color === WHITE ? 'rgba(255,255,255,0.50)' : (color ?? colors.light.itemCardBackground);
  }
  if (!color) return colors.dark.navigationSelectedBackground;
  return color === WHITE ? 'rgba(255,255,255,0.10)' : withAlpha(color, 0.9);
}

export function cardInk({ colorHex }: ItemCardView, mode: ThemeMode): CardTextColors {
  const color = cardColor(colorHex);
  if (color && !(color === WHITE && mode === 'dark')) return textColorsForBackground(color);
  return { primary: colors[mode].primaryText, secondary: colors[mode].secondaryText };
}

export function lightCardBorder({ colorHex, lightBorder, lightBevel }: ItemCardView): string {
  if (lightBorder === 'dark') return 'rgba(0,0,0,0.05)';
  return withAlpha(colors.light.glassHighlight, isPastelColor(colorHex) ? PASTEL_BEVEL : lightBevel);
}
