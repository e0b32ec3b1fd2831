'worklet';
// Runs on the UI thread too, for a shape being dragged. Worklets are not hoisted: callees first.

import { clamp } from '@/lib/clamp';
import { along, distance, minus, type Point } from '@/lib/geometry';
import { type FloorShape, MAX_CORNER_RADIUS } from '../floorRecords';

type Outline = Pick<FloorShape, 'points' | 'closed' | 'cornerRadii'>;

const EPSILON = 0.001;
/** Screen points between the stroke and the radius handle. */
const HANDLE_GAP = 14;

interface Corner {
  point: Point;
  /** Unit vectors from the corner to its neighbours. */
  back: Point;
  ahead: Point;
  halfTurn: number;
  /** A rounding may use half of each edge, leaving the other half to the next corner. */
  maxTangent: number;
  clockwise: boolean;
}

export interface CornerRadiusHandle {
  path: string;
  /** The knob. */
  center: Point;
  outward: Point;
  maxRadius: number;
  /** The radius lost for each world unit that the knob moves outwards. */
  radiusPerUnit: number;
}

export function radiusAt(shape: Outline, index: number): number {
  return shape.cornerRadii?.[index] ?? 0;
}

function unit(vector: Point): Point {
  const length = Math.hypot(vector.x, vector.y);
  return { x: vector.x / length, y: vector.y / length };
}

/** Null at the ends of an open shape, beside a repeated point, and where the line runs straight or folds back. */
function roundableCorner({ points, closed }: Outline, index: number): Corner | null {
  const point = points[index];
  const previous = points[closed ? (index + points.length - 1) % points.length : index - 1];
  const next = points[closed ? (index + 1) % points.length : index + 1];
  if (!point || !previous || !next) return null;
  const shorterEdge = Math.min(distance(previous, point), distance(point, next));
  if (shorterEdge < EPSILON) return null;
  const back = unit(minus(previous, point));
  const ahead = unit(minus(next, point));
  const turn = Math.acos(clamp(-(back.x * ahead.x + back.y * ahead.y), -1, 1));
  if (turn < EPSILON || Math.PI - turn < EPSILON) return null;
  const clockwise = back.y * ahead.x - back.x * ahead.y > 0;
  return { point, back, ahead, halfTurn: turn / 2, maxTangent: shorterEdge / 2, clockwise };
}

function arcText(radius: number, clockwise: boolean, to: Point): string {
  return `A ${radius} ${radius} 0 0 ${clockwise ? 1 : 0} ${to.x} ${to.y}`;
}

/** The shape's centre line as SVG path data. */
export function shapePath(shape: Outline): string {
  const commands = shape.points.map((point, index) => {
    const verb = index === 0 ? 'M' : 'L';
    const corner = radiusAt(shape, index) > 0 ? roundableCorner(shape, index) : null;
    if (!corner) return `${verb} ${point.x} ${point.y}`;
    const slope = Math.tan(corner.halfTurn);
    const tangent = Math.min(radiusAt(shape, index) * slope, corner.maxTangent);
    const entry = along(point, corner.back, tangent);
    const exit = along(point, corner.ahead, tangent);
    return `${verb} ${entry.x} ${entry.y} ${arcText(tangent / slope, corner.clockwise, exit)}`;
  });
  if (shape.closed && commands.length > 0) commands.push('Z');
  return commands.join(' ');
}

/** An arc just outside the stroke, concentric with the rounded corner, with a knob in its middle. */
export function cornerRadiusHandle(
  shape: FloorShape,
  index: number,
  zoom: number,
): CornerRadiusHandle | null {
  const corner = roundableCorner(shape, index);
  if (!corner) return null;
  const { point, back, ahead, halfTurn } = corner;
  const outward = unit({ x: -back.x - ahead.x, y: -back.y - ahead.y });
  const slope = Math.tan(halfTurn);
  const secant = 1 / Math.cos(halfTurn);
  const maxRadius = Math.min(MAX_CORNER_RADIUS, corner.maxTangent / slope);
  const radius = Math.min(radiusAt(shape, index), maxRadius);
  const arcCentre = along(point, outward, -radius * secant);
  const arcRadius = radius + shape.thickness / 2 + HANDLE_GAP / zoom;
  const apex = along(arcCentre, outward, arcRadius * secant);
  const from = along(apex, back, arcRadius * slope);
  const to = along(apex, ahead, arcRadius * slope);
  return {
    path: `M ${from.x} ${from.y} ${arcText(arcRadius, corner.clockwise, to)}`,
    center: along(arcCentre, outward, arcRadius),
    outward,
    maxRadius,
    radiusPerUnit: 1 / Math.max(0.05, secant - 1),
  };
}
