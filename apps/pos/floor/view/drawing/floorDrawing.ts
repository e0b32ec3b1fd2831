'worklet';
// Used on both threads. Worklets are not hoisted: callees first.

import type { SkCanvas, SkFont } from '@shopify/react-native-skia';
import { type Point, toRadians } from '@/lib/geometry';
import type { FloorTable } from '../../model/floorRecords';
import type { FloorPalette } from './floorPalette';
import { drawCentredText, drawDots, fill, scaleToFit, stroke } from './painting';

/** Borders lie inside their outline. They are stroked along an inset copy, which costs far less than a clip. */
export const BORDER = 0.5;
const LABEL_INSET = 4;
const LABEL_LINE_HEIGHT = 13;
export const HANDLE_RADIUS = 8;

/** How wide the top is along the level line through its centre. */
function levelWidth({ shape, width, height, rotation }: FloorTable): number {
  if (shape === 'circle') return width;
  const angle = toRadians(rotation);
  return Math.min(width / Math.abs(Math.cos(angle)), height / Math.abs(Math.sin(angle)));
}

function inTwoLines(label: string): string[] {
  const words = label.split(' ');
  if (words.length === 1) return words;
  const half = Math.floor(words.length / 2);
  return [words.slice(0, half).join(' '), words.slice(half).join(' ')];
}

/** Upright. A name that would run past the table's edge takes two lines, and shrinks if it still must. */
export function drawTableLabel(
  canvas: SkCanvas,
  table: FloorTable,
  label: string,
  at: Point,
  font: SkFont,
  palette: FloorPalette,
): void {
  const room = levelWidth(table) - 2 * LABEL_INSET;
  const lines = scaleToFit(font, label, room) < 1 ? inTwoLines(label) : [label];
  const scale = Math.min(...lines.map((line) => scaleToFit(font, line, room)));
  lines.forEach((line, index) => {
    const y = at.y + (index - (lines.length - 1) / 2) * LABEL_LINE_HEIGHT * scale;
    drawCentredText(canvas, line, { x: at.x, y }, font, palette.text, scale);
  });
}

export function drawPointHandles(
  canvas: SkCanvas,
  points: readonly Point[],
  color: string,
  width: number,
  zoom: number,
): void {
  fill('white', (paint) => drawDots(canvas, points, HANDLE_RADIUS / zoom, paint));
  stroke(color, width, (paint) => drawDots(canvas, points, HANDLE_RADIUS / zoom, paint));
}
