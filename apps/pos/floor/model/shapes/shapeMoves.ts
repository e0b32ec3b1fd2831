import { clamp } from '@/lib/clamp';
import { along, type Point } from '@/lib/geometry';
import { type FloorShape, MAX_CORNER_RADIUS } from '../floorRecords';
import { limitedShift, movementLimits, snapPoint } from '../world';
import { cornerRadiusHandle, radiusAt } from './shapePath';

export const SHAPE_MOVE_STEP = 10;
/** The grid on which points are placed and dragged. */
export const DRAWING_GRID = 40;

export function translateShapePoints(
  shape: FloorShape,
  indexes: readonly number[],
  delta: Point,
): FloorShape {
  'worklet';
  const moving = shape.points.filter((_, index) => indexes.includes(index));
  if (moving.length === 0) return shape;
  const shift = limitedShift(delta, SHAPE_MOVE_STEP, movementLimits(moving));
  const points = shape.points.map((point, index) =>
    indexes.includes(index) ? along(point, shift, 1) : point,
  );
  return { ...shape, points };
}

export function translateShape(shape: FloorShape, delta: Point): FloorShape {
  return translateShapePoints(shape, [...shape.points.keys()], delta);
}

/** Gives the corners this radius, each as far as its edges allow. */
export function roundCorners(shape: FloorShape, indexes: readonly number[], radius: number): FloorShape {
  'worklet';
  const cornerRadii = shape.points.map((_, index) => {
    if (!indexes.includes(index)) return radiusAt(shape, index);
    return clamp(radius, 0, cornerRadiusHandle(shape, index, 1)?.maxRadius ?? MAX_CORNER_RADIUS);
  });
  return { ...shape, cornerRadii };
}

export const snapShapePoint = (point: Point): Point => snapPoint(point, SHAPE_MOVE_STEP);

/** Onto the drawing grid; a segment from `last` that is nearly level or upright is made exactly so. */
export function snapDrawingPoint(point: Point, last?: Point): Point {
  const snapped = snapPoint(point, DRAWING_GRID);
  if (!last) return snapped;
  const dx = Math.abs(snapped.x - last.x);
  const dy = Math.abs(snapped.y - last.y);
  if (dx > dy && dy <= Math.max(DRAWING_GRID, dx / 4)) return { x: snapped.x, y: last.y };
  if (dy > dx && dx <= Math.max(DRAWING_GRID, dy / 4)) return { x: last.x, y: snapped.y };
  return snapped;
}
