import { clamp } from '@/lib/clamp';
import { type Edges, edgesOf, type Point, snap } from '@/lib/geometry';

/** A room is a square of this many world units; x grows to the right and y downwards. */
export const WORLD_SIZE = 4000;

export function insideWorld(point: Point): Point {
  'worklet';
  return { x: clamp(point.x, 0, WORLD_SIZE), y: clamp(point.y, 0, WORLD_SIZE) };
}

/** The nearest point of a grid, within the world. */
export function snapPoint(point: Point, step: number): Point {
  'worklet';
  return insideWorld({ x: snap(point.x, step), y: snap(point.y, step) });
}

/** How far the points may move together, each way, before one of them leaves the world. */
export function movementLimits(points: readonly Point[]): Edges {
  'worklet';
  const { left, top, right, bottom } = edgesOf(points);
  return { left: 0 - left, top: 0 - top, right: WORLD_SIZE - right, bottom: WORLD_SIZE - bottom };
}

/** Snapped first and limited after, so a move that ends at the world's edge may end between two steps. */
export function limitedShift(delta: Point, step: number, limits: Edges): Point {
  'worklet';
  return {
    x: clamp(snap(delta.x, step), limits.left, limits.right),
    y: clamp(snap(delta.y, step), limits.top, limits.bottom),
  };
}
