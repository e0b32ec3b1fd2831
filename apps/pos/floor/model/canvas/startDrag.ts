'worklet';

import { distance, type Edges, type Point } from '@/lib/geometry';
import type { FloorShape, FloorTable } from '../floorRecords';
import { DRAWING_GRID, SHAPE_MOVE_STEP } from '../shapes/shapeMoves';
import { type CornerRadiusHandle, cornerRadiusHandle, radiusAt } from '../shapes/shapePath';
import { TABLE_MOVE_STEP } from '../tables/tableEdits';
import { movementLimits } from '../world';
import { type CanvasScene, POINT_REACH } from './canvasScene';
import { inTableFrame, nearestWithin } from './hitTesting';

/** How near, in screen points, a touch must be to the knob of a radius handle. */
const KNOB_REACH = 18;

export interface ResizeDrag {
  kind: 'resize';
  table: FloorTable;
  /** Which way the dragged edge faces in the table's own frame: one of the four unit vectors. */
  edge: Point;
}

/** What a pan does, decided where the finger goes down. `indexes` are the shape's points that it changes. */
export type EditingDrag =
  | { kind: 'move'; step: number; limits: Edges }
  | ResizeDrag
  | { kind: 'rotate'; table: FloorTable }
  | { kind: 'points'; step: number; limits: Edges; indexes: readonly number[] }
  | { kind: 'radius'; handle: CornerRadiusHandle; radius: number; indexes: readonly number[] };

function withSelection(scene: CanvasScene, index: number): readonly number[] {
  return scene.pointIndices.includes(index) ? scene.pointIndices : [index];
}

function handleDrag(scene: CanvasScene, shape: FloorShape, origin: Point, zoom: number): EditingDrag | null {
  const vertices = shape.points.map(({ x, y }, index) => ({ x, y, index }));
  const vertex = nearestWithin(vertices, origin, POINT_REACH / zoom);
  const knobReach = Math.min(KNOB_REACH / zoom, vertex ? distance(vertex, origin) : Infinity);
  for (const { index } of vertices) {
    const handle = cornerRadiusHandle(shape, index, scene.zoom);
    if (!handle || distance(handle.center, origin) >= knobReach) continue;
    return { kind: 'radius', handle, radius: radiusAt(shape, index), indexes: withSelection(scene, index) };
  }
  if (!vertex) return null;
  const indexes = withSelection(scene, vertex.index);
  const limits = movementLimits(vertices.filter(({ index }) => indexes.includes(index)));
  return { kind: 'points', step: DRAWING_GRID, limits, indexes };
}

function nearestEdge(table: FloorTable, origin: Point): Point {
  const { x, y } = inTableFrame(table, origin);
  if (Math.abs(x) / table.width >= Math.abs(y) / table.height) return { x: x >= 0 ? 1 : -1, y: 0 };
  return { x: 0, y: y >= 0 ? 1 : -1 };
}

/** The edit that a pan from this point begins, or null when it moves the camera. */
export function startDrag(
  scene: CanvasScene,
  origin: Point,
  hitId: string,
  zoom: number,
): EditingDrag | null {
  const { selectedShape: shape, selectedTable: table, tool } = scene;
  if (!scene.dragsEdit) return null;
  if (shape) {
    if (hitId !== shape.id && scene.shapes.some(({ id }) => id === hitId)) return null;
    // A point must have been tapped first, or a small shape could never be moved as a whole.
    const onHandle = scene.pointIndices.length > 0 ? handleDrag(scene, shape, origin, zoom) : null;
    if (onHandle || hitId !== shape.id) return onHandle;
    return { kind: 'move', step: SHAPE_MOVE_STEP, limits: movementLimits(shape.points) };
  }
  if (!table || hitId !== table.id || tool === 'locked') return null;
  if (tool === 'move') return { kind: 'move', step: TABLE_MOVE_STEP, limits: movementLimits([table]) };
  return tool === 'resize'
    ? { kind: 'resize', table, edge: nearestEdge(table, origin) }
    : { kind: 'rotate', table };
}
