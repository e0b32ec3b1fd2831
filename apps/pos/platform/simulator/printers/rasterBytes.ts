import { CUT, GS, INITIALISE } from '@/printing/model/printers/escPos';

/** Rows of dots from the top, eight to a byte with the leftmost in the highest bit. A set bit is black. */
export type Bitmap = { width: number; height: number; bits: Uint8Array };

/** Printers have small buffers, so a page goes as bands. */
const BAND_HEIGHT = 256;

export const RASTER = [GS, 0x76, 0x30, 0];
/**
 * A page's text travels in front of its dots, in an extended command with a length, which a printer skips. It lets
 * tests and screen readers read the paper.
 */
export const CAPTION = [GS, 0x28, 0x7a];
const MAX_CAPTION_BYTES = 0xffff;

const twoBytes = (value: number) => [value & 0xff, value >> 8];

const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'" };

/** One line for each row of a receipt page, with two blanks between its columns. */
export function pageText(html: string): string {
  const hidesLogo = html.includes('.logo { display: none }');
  return html
    .slice(html.indexOf('<body>'))
    .replace(/<div class="(logo|brand)">/g, (_, place) => (hidesLogo && place === 'logo' ? '' : `[${place}]`))
    .replace(/<img alt="Scan to pay"/g, '[QR code]<img')
    .replace(/<\/span><span[^>]*>|(?<=[^>])<strong>/g, '  ')
    .replace(/<\/div>/g, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&(amp|lt|gt|quot|#39);/g, (_, name: string) => ENTITIES[name] ?? '')
    .replace(/^ +/gm, '')
    .trim();
}

export function rasterBytes({ width, height, bits }: Bitmap, text: string, cut: boolean): number[] {
  const caption = new TextEncoder().encode(text).subarray(0, MAX_CAPTION_BYTES);
  const rowBytes = width / 8;
  const pieces: Iterable<number>[] = [INITIALISE, CAPTION, twoBytes(caption.length), caption];
  for (let top = 0; top < height; top += BAND_HEIGHT) {
    const rows = Math.min(BAND_HEIGHT, height - top);
    pieces.push(
      RASTER,
      twoBytes(rowBytes),
      twoBytes(rows),
      bits.subarray(top * rowBytes, (top + rows) * rowBytes),
    );
  }
  if (cut) pieces.push(CUT);
  return pieces.flatMap((piece) => [...piece]);
}
