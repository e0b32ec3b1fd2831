import { type PathCommand, PathVerb, type SkPath } from '@shopify/react-native-skia';
import { createBoundedCache } from '@/lib/boundedCache';
import { oncePerRecord } from '@/lib/collections';
import { along, distance, minus, ORIGIN, type Point } from '@/lib/geometry';
import { type Outline, outlineOf, placeOutline } from '../../model/connectors/outline';
import type { FloorShape, FloorTable } from '../../model/floorRecords';
import { tableKind } from '../../model/tables/tableKind';
import { selectionContour, shapeSilhouette, tableSilhouette } from './canvasGeometry';
import { borrow } from './painting';

/** A selection contour at this zoom lies 8 world units out, which is the berth that connectors give. */
const OBSTACLE_ZOOM = 1.25;
/** Curves become straight pieces of about this length. */
const PIECE_LENGTH = 6;

const between = (from: Point, to: Point, share: number) => along(from, minus(to, from), share);

function onBezier(controls: Point[], t: number): Point {
  const [first = ORIGIN, ...rest] = controls;
  if (rest.length === 0) return first;
  return onBezier(
    rest.map((to, index) => between(controls[index] ?? to, to, t)),
    t,
  );
}

/** A conic is a quadratic curve drawn towards or away from its chord by its weight. */
function onConic([from = ORIGIN, control = ORIGIN, to = ORIGIN]: Point[], weight: number, t: number): Point {
  const [first, middle, last] = [(1 - t) ** 2, 2 * t * (1 - t) * weight, t ** 2];
  return between(between(from, to, last / (first + last)), control, middle / (first + middle + last));
}

/** The points that a command adds to a polygon ending at `from`. */
function flatten([verb, ...numbers]: PathCommand, from: Point): Point[] {
  const points = Array.from({ length: Math.floor(numbers.length / 2) }, (_, index) => ({
    x: numbers[2 * index] ?? 0,
    y: numbers[2 * index + 1] ?? 0,
  }));
  if (points.length < 2) return points;
  const controls = [from, ...points];
  const pointAt = (t: number) =>
    verb === PathVerb.Conic ? onConic(controls, numbers.at(-1) ?? 1, t) : onBezier(controls, t);
  const end = points.at(-1) ?? from;
  const pieces = Math.ceil(distance(from, end) / PIECE_LENGTH);
  return [...Array.from({ length: pieces - 1 }, (_, piece) => pointAt((piece + 1) / pieces)), end];
}

/** The contour round a silhouette as plain polygons, which are quick to test and need no freeing. */
function contourOutline(silhouette: SkPath, zoom: number): Outline {
  const commands = borrow(silhouette, () =>
    borrow(selectionContour(silhouette, zoom), (path) => path.toCmds()),
  );
  const polygons: Point[][] = [];
  for (const command of commands) {
    if (command[0] === PathVerb.Move) polygons.push([]);
    const polygon = polygons.at(-1);
    polygon?.push(...flatten(command, polygon.at(-1) ?? ORIGIN));
  }
  return outlineOf(polygons);
}

const contourOfKind = createBoundedCache<Outline>(128);

/** The table's selection contour, placed in the world. */
export function tableOutline(table: FloorTable, zoom: number): Outline {
  const contour = contourOfKind(`${tableKind(table)} ${zoom}`, () =>
    contourOutline(tableSilhouette(table), zoom),
  );
  return placeOutline(contour, table, table.rotation);
}

/** What a connector has to go round. */
export const obstacleOf = oncePerRecord((element: FloorTable | FloorShape) =>
  'points' in element
    ? contourOutline(shapeSilhouette(element), OBSTACLE_ZOOM)
    : tableOutline(element, OBSTACLE_ZOOM),
);
