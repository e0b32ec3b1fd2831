import type { Point } from '@/lib/geometry';
import { type FloorRoom, type FloorShape, type FloorTable, findTable, shapesOf } from '../floorRecords';
import { isOpenEnd } from '../shapes/shapeEdits';

/** Repeated taps on a table step through these. */
export const canvasTools = ['locked', 'move', 'resize', 'rotate'] as const;

export type CanvasTool = (typeof canvasTools)[number];

/** How near, in screen points, a touch must be to a point of a shape. */
export const POINT_REACH = 28;

export interface PointTarget extends Point {
  shapeId: string;
  index: number;
}

/** All that a gesture needs to know of the room and the editor. It is copied to the UI thread as one value. */
export interface CanvasScene {
  tables: FloorTable[];
  /** Empty outside the editor, where shapes cannot be touched. */
  shapes: FloorShape[];
  selectedTable: FloorTable | undefined;
  selectedShape: FloorShape | undefined;
  /** The editor is on and no shape is being drawn. */
  dragsEdit: boolean;
  tool: CanvasTool;
  pointIndices: readonly number[];
  pointTargets: PointTarget[];
  /** As last stored, which is what the handles were drawn for. */
  zoom: number;
}

/** The selected point, when it is the only one and an end of an open shape: it can be joined or extended. */
export function selectedEnd(
  shape: FloorShape | undefined,
  pointIndices: readonly number[],
): number | undefined {
  const [index] = pointIndices;
  return shape && index !== undefined && pointIndices.length === 1 && isOpenEnd(shape, index)
    ? index
    : undefined;
}

/** The points that a tap can land on: the selected shape's and, while a join is possible, every open end. */
function pointTargetsOf(
  shapes: FloorShape[],
  selected: FloorShape,
  pointIndices: readonly number[],
): PointTarget[] {
  const joining = selectedEnd(selected, pointIndices) !== undefined;
  return (joining ? shapes : [selected]).flatMap((shape) =>
    shape.points
      .map(({ x, y }, index) => ({ x, y, shapeId: shape.id, index }))
      .filter(({ index }) => shape === selected || isOpenEnd(shape, index)),
  );
}

/** What the canvas's host decides. */
export interface CanvasSubject {
  room: FloorRoom;
  /** A table, a shape, or empty. */
  selectedId: string;
  editing?: boolean;
  tool?: CanvasTool;
}

export function sceneOf(
  { room, selectedId, editing = false, tool = 'move' }: CanvasSubject,
  { drawing, pointIndices, zoom }: Pick<CanvasScene, 'pointIndices' | 'zoom'> & { drawing: boolean },
): CanvasScene {
  const shapes = editing ? shapesOf(room) : [];
  const selectedShape = shapes.find(({ id }) => id === selectedId);
  const dragsEdit = editing && !drawing;
  return {
    tables: room.tables,
    shapes,
    selectedTable: findTable(room, selectedId),
    selectedShape,
    dragsEdit,
    tool,
    pointIndices,
    pointTargets: selectedShape && dragsEdit ? pointTargetsOf(shapes, selectedShape, pointIndices) : [],
    zoom,
  };
}
