import { isBrightColor } from '@/lib/colorBrightness';

/** The text colour that can be read on a keyword's colour. */
export function keywordTextColor(color: string | null | undefined): string {
  return isBrightColor(color) ? '#353A44' : '#FFFFFF';
}
