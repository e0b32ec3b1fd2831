// Rebuilds the fonts and icons that every receipt page embeds: `npx tsx scripts/receiptAssets.ts`.
// The typefaces are Geist and Geist Mono, under the SIL Open Font License 1.1.
import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { CanvasKit } from 'canvaskit-wasm';

const require = createRequire(import.meta.url);
/**
 * The package exports a function that loads the WebAssembly and promises the API, so all drawing
 * has to wait for it.
 */
const canvasKit: CanvasKit = await require('canvaskit-wasm')();

const ICON_SIZE = 48;
const STAR = 'M24 3 30.2 17 45.4 18.6 34 28.8 37.2 43.7 24 36.1 10.8 43.7 14 28.8 2.6 18.6 17.8 17Z';
const ALARM = 'M8 27a16 16 0 1 0 32 0a16 16 0 1 0-32 0M24 18v9h9M4 12l8-8M44 12l-8-8';

/**
 * Carries the bytes in the text itself, so a page needs no further request for them.
 */
const dataUrl = (type: string, bytes: Uint8Array) =>
  `data:${type};base64,${Buffer.from(bytes).toString('base64')}`;

function font(family: string, weight: number): string {
  const file = require.resolve(`@fontsource/${family}/files/${family}-latin-${weight}-normal.woff2`);
  return dataUrl('font/woff2', readFileSync(file));
}

/**
 * One unit of the outline is one pixel, since nothing scales the canvas. The surface starts out
 * transparent and the paint black, so the PNG holds just the shape.
 */
function icon(outline: string, strokeWidth?: number): string {
  const surface = canvasKit.MakeSurface(ICON_SIZE, ICON_SIZE);
  const path = canvasKit.Path.MakeFromSVGString(outline);
  if (!surface || !path) throw new Error('The icon could not be drawn.');
  const paint = new canvasKit.Paint();
  paint.setAntiAlias(true);
  if (strokeWidth) {
    paint.setStyle(canvasKit.PaintStyle.Stroke);
    paint.setStrokeWidth(strokeWidth);
    paint.setStrokeCap(canvasKit.StrokeCap.Round);
  }
  surface.getCanvas().drawPath(path, paint);
  const png = surface.makeImageSnapshot().encodeToBytes();
  if (!png) throw new Error('The icon could not be encoded.');
  return dataUrl('image/png', png);
}

const assets = {
  sans: { regular: font('geist', 400), medium: font('geist', 500), bold: font('geist', 700) },
  mono: { regular: font('geist-mono', 400), medium: font('geist-mono', 500) },
  icons: { star: icon(STAR), alarm: icon(ALARM, 4.5) },
};

/**
 * Resolved against this script, so the working directory does not matter.
 */
const target = new URL('../apps/pos/printing/model/receipt/receiptAssets.json', import.meta.url);
writeFileSync(target, `${JSON.stringify(assets, null, 2)}\n`);
