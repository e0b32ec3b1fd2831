/*
 * Adds, removes and duplicates tables and shapes, giving back a new room and leaving the one
 * passed in as it was. Nothing is checked here; `changeDocument` does that when the result is
 * handed to it.
 */
import {
  type FloorRoom,
  type FloorShape,
  type FloorTable,
  findShape,
  findTable,
  shapesOf,
} from './floorRecords';
import { copyOfShape, replaceShape } from './shapes/shapeEdits';
import { copyOfTable } from './tables/tableEdits';

export function addTable(room: FloorRoom, table: FloorTable): FloorRoom {
  return { ...room, tables: [...room.tables, table] };
}

export function addShape(room: FloorRoom, shape: FloorShape): FloorRoom {
  return { ...room, shapes: [...shapesOf(room), shape] };
}

/**
 * Tables are filtered only when no shape has the id, so an unknown id gives an equal room.
 */
export function removeElement(room: FloorRoom, id: string): FloorRoom {
  if (findShape(room, id)) return replaceShape(room, id);
  return { ...room, tables: room.tables.filter((table) => table.id !== id) };
}

/** The room with a copy of the table or shape, and the copy's id. */
export function duplicateElement(room: FloorRoom, id: string): { id: string; room: FloorRoom } {
  const table = findTable(room, id);
  if (table) {
    const copy = copyOfTable(room, table);
    return { id: copy.id, room: addTable(room, copy) };
  }
  const shape = findShape(room, id);
  // An unknown id comes back with the very same room.
  if (!shape) return { id, room };
  const copy = copyOfShape(room, shape);
  return { id: copy.id, room: addShape(room, copy) };
}
