'worklet';
// Used on both threads. Worklets are not hoisted: callees first. Every path answered is the caller's to free.

import { PathOp, Skia, type SkPath, type SkRRect, StrokeCap, StrokeJoin } from '@shopify/react-native-skia';
import { clamp } from '@/lib/clamp';
import { along, distance, ORIGIN, type Point, rotate } from '@/lib/geometry';
import { MIN_EDGE_WIDTH } from '../../model/canvas/hitTesting';
import type { FloorShape, FloorTable } from '../../model/floorRecords';
import { shapePath } from '../../model/shapes/shapePath';
import { CHAIR_INSET } from '../../model/tables/guestSeats';
import { seatLocations } from '../../model/tables/seating';
import { borrow, parsePath, roundedBox } from './painting';

const TABLE_CORNER = 9;
const CHAIR_REACH = 15;
/** Screen points between an element and its selection contour, and around the contour for its halo. */
const CONTOUR_GAP = 10;
const HALO_REACH = 32;

export function tableTop({ shape, width, height }: FloorTable, inset = 0): SkRRect {
  const corner = shape === 'circle' ? width / 2 : TABLE_CORNER;
  return roundedBox(ORIGIN, width - 2 * inset, height - 2 * inset, corner - inset);
}

/** Every chair in the table's own frame: a half-round back, and a flat front that faces the table. */
export function chairPath(table: FloorTable, inset = 0): SkPath {
  const reach = CHAIR_REACH - inset;
  const chairs = seatLocations(table).map((seat) => {
    const at = (x: number, y: number) => {
      const point = along(seat, rotate({ x, y: y + CHAIR_INSET }, seat.turn), 1);
      return `${point.x} ${point.y}`;
    };
    const back = `M ${at(-reach, 0)} A ${reach} ${reach} 0 0 1 ${at(0, -reach)} A ${reach} ${reach} 0 0 1 ${at(reach, 0)}`;
    const right = `L ${at(reach, reach - 1)} Q ${at(reach, reach)} ${at(reach - 1, reach)}`;
    const left = `L ${at(1 - reach, reach)} Q ${at(-reach, reach)} ${at(-reach, reach - 1)}`;
    return `${back} ${right} ${left} Z`;
  });
  return parsePath(chairs.join(' '));
}

/** The table top and its chairs, around the origin and unrotated. */
export function tableSilhouette(table: FloorTable): SkPath {
  return borrow(Skia.PathBuilder.Make(), (builder) => {
    builder.addRRect(tableTop(table));
    borrow(chairPath(table), (chairs) => builder.addPath(chairs));
    return builder.build();
  });
}

export function dotsPath(centres: readonly Point[], radius: number): SkPath {
  return borrow(Skia.PathBuilder.Make(), (builder) => {
    for (const { x, y } of centres) builder.addCircle(x, y, radius);
    return builder.build();
  });
}

function outlineOfStroke(path: SkPath, width: number, rounded: boolean): SkPath {
  const cap = rounded ? StrokeCap.Round : StrokeCap.Butt;
  const join = rounded ? StrokeJoin.Round : StrokeJoin.Miter;
  return Skia.Path.Stroke(path, { width, cap, join }) ?? Skia.Path.Make();
}

/** The silhouette grown on every side, by the same distance on screen at any zoom. */
export function selectionContour(silhouette: SkPath, zoom: number): SkPath {
  return borrow(
    outlineOfStroke(silhouette, (2 * CONTOUR_GAP) / zoom, true),
    (rim) => Skia.Path.MakeFromOp(silhouette, rim, PathOp.Union) ?? silhouette.copy(),
  );
}

/** The surroundings of a contour. Blurred and clipped to it, they make a glow along its inner edge. */
export function selectionHaloOutside(contour: SkPath, zoom: number): SkPath {
  const { x, y, width, height } = contour.getBounds();
  const reach = HALO_REACH / zoom;
  const around = Skia.Path.Rect({
    x: x - reach,
    y: y - reach,
    width: width + 2 * reach,
    height: height + 2 * reach,
  });
  return borrow(around, () => Skia.Path.MakeFromOp(around, contour, PathOp.Difference) ?? Skia.Path.Make());
}

/** The area that a shape covers, as one outline. */
export function shapeSilhouette(shape: FloorShape): SkPath {
  return borrow(parsePath(shapePath(shape)), (line) =>
    borrow(outlineOfStroke(line, shape.thickness, shape.rounded), (band) => {
      // The union of the band with itself merges its overlaps; the browser's engine has no `Simplify`.
      return Skia.Path.MakeFromOp(shape.filled ? line : band, band, PathOp.Union) ?? band.copy();
    }),
  );
}

export function shapePartAt(shape: FloorShape, { x, y }: Point, zoom: number): 'edge' | 'fill' | null {
  return borrow(parsePath(shapePath(shape)), (line) => {
    const width = Math.max(shape.thickness, MIN_EDGE_WIDTH / zoom);
    if (borrow(outlineOfStroke(line, width, shape.rounded), (edge) => edge.contains(x, y))) return 'edge';
    return shape.filled && line.contains(x, y) ? 'fill' : null;
  });
}

/** Samples the line every few units, then narrows down around the best sample. */
function nearestAlong(length: number, positionAt: (travelled: number) => Point, point: Point): Point {
  const gap = (travelled: number) => distance(positionAt(travelled), point);
  const samples = clamp(Math.ceil(length / 4), 32, 4096);
  const gaps = Array.from({ length: samples + 1 }, (_, sample) => gap((length * sample) / samples));
  const best = gaps.indexOf(Math.min(...gaps));
  let low = (length * Math.max(0, best - 1)) / samples;
  let high = (length * Math.min(samples, best + 1)) / samples;
  for (let round = 0; round < 20; round++) {
    const third = (high - low) / 3;
    if (gap(low + third) < gap(high - third)) high -= third;
    else low += third;
  }
  return positionAt((low + high) / 2);
}

/** The point of the shape's centre line, rounded corners included, that is nearest to the given one. */
export function nearestPathPoint(shape: FloorShape, point: Point): Point {
  const contour = borrow(parsePath(shapePath(shape)), (line) =>
    borrow(Skia.ContourMeasureIter(line, false, 1), (contours) => contours.next()),
  );
  if (!contour) return point;
  const positionAt = (travelled: number) => {
    const [{ x, y }] = contour.getPosTan(travelled);
    return { x, y };
  };
  return borrow(contour, () => nearestAlong(contour.length(), positionAt, point));
}
