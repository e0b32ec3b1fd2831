export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

export const ORIGIN: Point = { x: 0, y: 0 };

export interface Edges {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** The nearest multiple of `step`, halves going up. Never negative zero. */
export function snap(value: number, step: number): number {
  'worklet';
  return Math.round(value / step) * step + 0;
}

export function toRadians(degrees: number): number {
  'worklet';
  return (degrees * Math.PI) / 180;
}

/** The same direction, from 0 up to 360. */
export function normalDegrees(degrees: number): number {
  'worklet';
  return ((degrees % 360) + 360) % 360;
}

export function distance(a: Point, b: Point): number {
  'worklet';
  return Math.hypot(a.x - b.x, a.y - b.y);
}

export function samePoint(a: Point, b: Point): boolean {
  return a.x === b.x && a.y === b.y;
}

export function minus(a: Point, b: Point): Point {
  'worklet';
  return { x: a.x - b.x, y: a.y - b.y };
}

/** The point `length` times `direction` away from `from`. */
export function along(from: Point, direction: Point, length: number): Point {
  'worklet';
  return { x: from.x + direction.x * length, y: from.y + direction.y * length };
}

/** Turned clockwise about the origin. */
export function rotate(point: Point, degrees: number): Point {
  'worklet';
  const cos = Math.cos(toRadians(degrees));
  const sin = Math.sin(toRadians(degrees));
  return { x: point.x * cos - point.y * sin, y: point.x * sin + point.y * cos };
}

export function edgesOf(points: readonly Point[]): Edges {
  'worklet';
  const edges = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity };
  for (const { x, y } of points) {
    edges.left = Math.min(edges.left, x);
    edges.top = Math.min(edges.top, y);
    edges.right = Math.max(edges.right, x);
    edges.bottom = Math.max(edges.bottom, y);
  }
  return edges;
}

export function grow(edges: Edges, margin: number): Edges {
  'worklet';
  const { left, top, right, bottom } = edges;
  return { left: left - margin, top: top - margin, right: right + margin, bottom: bottom + margin };
}

export function encloses(edges: Edges, { x, y }: Point): boolean {
  'worklet';
  return x >= edges.left && x <= edges.right && y >= edges.top && y <= edges.bottom;
}
