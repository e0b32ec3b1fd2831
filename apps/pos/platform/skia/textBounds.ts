import type { SkFont } from '@shopify/react-native-skia';

/** Where the text's ink begins, from the point it is drawn at, and how wide it is. */
export function textBounds(font: SkFont, text: string): { x: number; width: number } {
  'worklet';
  return font.measureText(text);
}
