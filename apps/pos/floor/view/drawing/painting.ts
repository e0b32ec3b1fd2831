'worklet';
// Used on both threads. Worklets are not hoisted: callees first.

import {
  PaintStyle,
  type SkCanvas,
  type SkFont,
  Skia,
  type SkPaint,
  type SkPath,
  type SkPicture,
  type SkRRect,
} from '@shopify/react-native-skia';
import type { Edges, Point } from '@/lib/geometry';
import { textBounds } from '@/platform/skia/textBounds';

const WORLD_AND_MARGIN: Edges = { left: -1000, top: -1000, right: 5000, bottom: 5000 };

/** Frees a path, paint or shader as soon as it has been used: in the browser nothing else would. */
export function borrow<Thing extends { dispose(): void }, Result>(
  thing: Thing,
  work: (thing: Thing) => Result,
): Result {
  const result = work(thing);
  thing.dispose();
  return result;
}

export function rectOf({ left, top, right, bottom }: Edges) {
  return { x: left, y: top, width: right - left, height: bottom - top };
}

export function roundedBox(centre: Point, width: number, height: number, radius: number): SkRRect {
  return {
    rect: { x: centre.x - width / 2, y: centre.y - height / 2, width, height },
    rx: radius,
    ry: radius,
  };
}

/** Tight `bounds` let the canvas skip a picture that is out of view. */
export function record(draw: (canvas: SkCanvas) => void, bounds?: Edges): SkPicture {
  return borrow(Skia.PictureRecorder(), (recorder) => {
    draw(recorder.beginRecording(rectOf(bounds ?? WORLD_AND_MARGIN)));
    return recorder.finishRecordingAsPicture();
  });
}

export function fill(color: string, draw: (paint: SkPaint) => void): void {
  borrow(Skia.Paint(), (paint) => {
    paint.setAntiAlias(true);
    paint.setColor(Skia.Color(color));
    draw(paint);
  });
}

export function stroke(color: string, width: number, draw: (paint: SkPaint) => void): void {
  fill(color, (paint) => {
    paint.setStyle(PaintStyle.Stroke);
    paint.setStrokeWidth(width);
    draw(paint);
  });
}

/** Path text that cannot be read gives an empty path. */
export function parsePath(text: string): SkPath {
  return Skia.Path.MakeFromSVGString(text) ?? Skia.Path.Make();
}

/** Draws with the origin moved to `at` and the axes turned clockwise. */
export function placed(canvas: SkCanvas, at: Point, degrees: number, draw: () => void): void {
  canvas.save();
  canvas.translate(at.x, at.y);
  canvas.rotate(degrees, 0, 0);
  draw();
  canvas.restore();
}

export function drawDots(canvas: SkCanvas, centres: readonly Point[], radius: number, paint: SkPaint): void {
  for (const { x, y } of centres) canvas.drawCircle(x, y, radius, paint);
}

/** The scale, at most `limit`, at which the text is no wider than `width`. */
export function scaleToFit(font: SkFont, text: string, width: number, limit = 1): number {
  return Math.min(limit, width / Math.max(1, textBounds(font, text).width));
}

export function drawCentredText(
  canvas: SkCanvas,
  text: string,
  at: Point,
  font: SkFont,
  color: string,
  scale = 1,
): void {
  const { x, width } = textBounds(font, text);
  const { ascent, descent } = font.getMetrics();
  placed(canvas, at, 0, () => {
    canvas.scale(scale, scale);
    fill(color, (paint) => canvas.drawText(text, -x - width / 2, -(ascent + descent) / 2, paint, font));
  });
}
