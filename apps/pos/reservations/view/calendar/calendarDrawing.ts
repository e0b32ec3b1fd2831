import { type SkCanvas, Skia } from '@shopify/react-native-skia';
import { borrow, stroke } from '@/floor/view/drawing/painting';
import type { Size } from '@/lib/geometry';
import type { CalendarRow } from '../../model/calendar/calendarLayout';
import {
  CALENDAR_HOUR,
  CALENDAR_ROW,
  CALENDAR_WIDTH,
  WEEK_WIDTH,
} from '../../model/calendar/calendarMetrics';

/** One pixel wide at every zoom. */
const HAIRLINE = 0;
const HATCH_SPACING = 13.5;

/** Where each row ends, and then empty rows down to the height to fill. */
export function rowLines(rows: readonly CalendarRow[], filledHeight: number): number[] {
  const lines = rows.map(({ top, height }) => top + height);
  for (let y = (lines.at(-1) ?? 0) + CALENDAR_ROW; y < filledHeight; y += CALENDAR_ROW) lines.push(y);
  return lines;
}

export function drawHatch(canvas: SkCanvas, { width, height }: Size, color: string): void {
  stroke(color, 1.5, (paint) => {
    for (let x = 0; x < width + height; x += HATCH_SPACING) canvas.drawLine(x, 0, x - height, height, paint);
  });
}

export function drawRules(canvas: SkCanvas, lines: readonly number[], width: number, color: string): void {
  stroke(color, HAIRLINE, (paint) => {
    for (const y of lines) canvas.drawLine(0, y, width, y, paint);
  });
}

export function drawGrid(canvas: SkCanvas, lines: readonly number[], height: number, color: string): void {
  stroke(color, HAIRLINE, (paint) => {
    borrow(Skia.PathEffect.MakeDash([3, 3]), (dashes) => paint.setPathEffect(dashes));
    for (let x = 0; x <= WEEK_WIDTH; x += CALENDAR_HOUR) canvas.drawLine(x, 0, x, height, paint);
    for (const y of lines) canvas.drawLine(0, y, WEEK_WIDTH, y, paint);
  });
}

export function drawMidnights(canvas: SkCanvas, height: number, color: string): void {
  stroke(color, HAIRLINE, (paint) => {
    for (let x = CALENDAR_WIDTH; x < WEEK_WIDTH; x += CALENDAR_WIDTH) canvas.drawLine(x, 0, x, height, paint);
  });
}
