'worklet';

import { distance, edgesOf, encloses, grow, minus, type Point, rotate } from '@/lib/geometry';
import type { FloorShape, FloorTable } from '../floorRecords';
import type { CanvasScene } from './canvasScene';

/** World units around a table top that still count as the table; most of a chair lies within. */
const TABLE_REACH = 20;
/** The width, in screen points, at which the thinnest shape is hit. */
export const MIN_EDGE_WIDTH = 20;

export interface Hit {
  /** Empty for bare floor. */
  id: string;
  /** On a shape's outline rather than in its fill. */
  onEdge: boolean;
}

/** The exact test of a shape, which takes the drawing engine. */
export type ShapePartAt = (shape: FloorShape, point: Point, zoom: number) => 'edge' | 'fill' | null;

/** The point as seen from the centre of the unrotated table. */
export function inTableFrame(table: FloorTable, point: Point): Point {
  return rotate(minus(point, table), -table.rotation);
}

function hitsTable(table: FloorTable, point: Point): boolean {
  if (table.shape === 'circle') return distance(table, point) <= table.width / 2 + TABLE_REACH;
  const { x, y } = inTableFrame(table, point);
  return Math.abs(x) <= table.width / 2 + TABLE_REACH && Math.abs(y) <= table.height / 2 + TABLE_REACH;
}

/** What is drawn on top wins: tables over shapes, and the later of two. */
export function hit(scene: CanvasScene, point: Point, zoom: number, shapePartAt: ShapePartAt): Hit {
  const table = scene.tables.findLast((each) => hitsTable(each, point));
  if (table) return { id: table.id, onEdge: false };
  for (const shape of scene.shapes.slice().reverse()) {
    const box = grow(edgesOf(shape.points), Math.max(shape.thickness, MIN_EDGE_WIDTH / zoom));
    const part = encloses(box, point) && shapePartAt(shape, point, zoom);
    if (part) return { id: shape.id, onEdge: part === 'edge' };
  }
  return { id: '', onEdge: false };
}

/** The first of the nearest candidates that lies within reach. */
export function nearestWithin<Candidate extends Point>(
  candidates: readonly Candidate[],
  point: Point,
  reach: number,
): Candidate | undefined {
  let nearest: Candidate | undefined;
  for (const candidate of candidates) {
    if (distance(candidate, point) < (nearest ? distance(nearest, point) : reach)) nearest = candidate;
  }
  return nearest;
}
