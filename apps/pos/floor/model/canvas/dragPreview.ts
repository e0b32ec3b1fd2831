import { normalDegrees } from '@/lib/geometry';
import { type FloorRoom, type FloorShape, type FloorTable, findShape, findTable } from '../floorRecords';
import { replaceShape } from '../shapes/shapeEdits';
import { roundCorners, translateShape, translateShapePoints } from '../shapes/shapeMoves';
import { allocateSeats, seatingId } from '../tables/seating';
import { moveTables, replaceTable } from '../tables/tableEdits';

/** The drag in progress, already snapped and limited. Each kind sets its own fields; the rest stay 0. */
export interface DragPreview {
  kind: 'none' | 'move' | 'resize' | 'rotate' | 'points' | 'radius';
  /** The offset of what is moved; for a resize, the shift of the table's centre. */
  dx: number;
  dy: number;
  width: number;
  height: number;
  /** Degrees added to the table's own. */
  rotation: number;
  radius: number;
}

export const idlePreview: DragPreview = {
  kind: 'none',
  dx: 0,
  dy: 0,
  width: 0,
  height: 0,
  rotation: 0,
  radius: 0,
};

export function samePreview(a: DragPreview, b: DragPreview): boolean {
  'worklet';
  const samePlace = a.dx === b.dx && a.dy === b.dy && a.rotation === b.rotation;
  return (
    a.kind === b.kind && samePlace && a.width === b.width && a.height === b.height && a.radius === b.radius
  );
}

// The live elements and the commit share the next two functions, so what is let go is what was shown.

export function resizeTable(table: FloorTable, width: number, height: number): FloorTable {
  'worklet';
  if (width === table.width && height === table.height) return table;
  return allocateSeats({ ...table, seating_arrangement: seatingId(table), width, height });
}

export function reshape(shape: FloorShape, indexes: readonly number[], preview: DragPreview): FloorShape {
  'worklet';
  if (preview.kind === 'points')
    return translateShapePoints(shape, indexes, { x: preview.dx, y: preview.dy });
  return preview.kind === 'radius' ? roundCorners(shape, indexes, preview.radius) : shape;
}

function draggedTable(table: FloorTable, { kind, dx, dy, width, height, rotation }: DragPreview): FloorTable {
  if (kind === 'rotate') return { ...table, rotation: normalDegrees(table.rotation + rotation) };
  if (kind !== 'resize') return table;
  return { ...resizeTable(table, width, height), x: Math.round(table.x + dx), y: Math.round(table.y + dy) };
}

/** The room once a drag of the selected element has been let go. */
export function commitDrag(
  room: FloorRoom,
  selectedId: string,
  preview: DragPreview,
  indexes: readonly number[],
): FloorRoom {
  const moved = preview.kind === 'move';
  const offset = { x: preview.dx, y: preview.dy };
  const table = findTable(room, selectedId);
  if (table)
    return moved ? moveTables(room, [table.id], offset) : replaceTable(room, draggedTable(table, preview));
  const shape = findShape(room, selectedId);
  if (!shape) return room;
  return replaceShape(
    room,
    shape.id,
    moved ? translateShape(shape, offset) : reshape(shape, indexes, preview),
  );
}
