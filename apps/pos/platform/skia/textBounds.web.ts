import type { SkFont } from '@shopify/react-native-skia';

/** The browser's engine measures advances, not ink; for centring a label the two hardly differ. */
export function textBounds(font: SkFont, text: string): { x: number; width: number } {
  return { x: 0, width: font.getGlyphWidths(font.getGlyphIDs(text)).reduce((sum, width) => sum + width, 0) };
}
