import { sameJson } from '@/lib/json';
import { type FloorRoom, parseRoomOfChecked, parseShape, parseTable, shapesOf } from '../floorRecords';

export const HISTORY_LIMIT = 100;

/** The layout editor's working copy of a room. The next undo and redo are at the ends of their lists. */
export interface FloorDocument {
  room: FloorRoom;
  /** As last loaded from the backend or confirmed by a save. */
  saved: FloorRoom;
  past: FloorRoom[];
  future: FloorRoom[];
}

/** The id, the revision and the view are not content. */
const contentOf = (room: FloorRoom) => ({ name: room.name, tables: room.tables, shapes: shapesOf(room) });

const sameContent = (a: FloorRoom, b: FloorRoom) => sameJson(contentOf(a), contentOf(b));

const remember = (history: FloorRoom[], room: FloorRoom) => [...history, room].slice(-HISTORY_LIMIT);

/** What the edit shares with the room before it has been checked already. */
function checkEdit(before: FloorRoom, after: FloorRoom): void {
  const checked = new Set<object>([...before.tables, ...shapesOf(before)]);
  for (const table of after.tables) if (!checked.has(table)) parseTable(table);
  for (const shape of shapesOf(after)) if (!checked.has(shape)) parseShape(shape);
  parseRoomOfChecked(after);
}

export function createDocument(room: FloorRoom): FloorDocument {
  return { room, saved: room, past: [], future: [] };
}

/** One undo step. Throws when the room breaks a rule; the same content gives the same document back. */
export function changeDocument(document: FloorDocument, room: FloorRoom): FloorDocument {
  checkEdit(document.room, room);
  if (sameContent(document.room, room)) return document;
  return { room, saved: document.saved, past: remember(document.past, document.room), future: [] };
}

/** An undo, or a redo. A snapshot lends only its content, so the revision never goes back. */
export function travel(document: FloorDocument, redo = false): FloorDocument {
  const { room, saved, past, future } = document;
  const snapshot = (redo ? future : past).at(-1);
  if (!snapshot) return document;
  return {
    room: { ...room, ...contentOf(snapshot) },
    saved,
    past: redo ? remember(past, room) : past.slice(0, -1),
    future: redo ? future.slice(0, -1) : remember(future, room),
  };
}

/** The document once the backend has saved `room` under this revision. */
export function acknowledge(document: FloorDocument, room: FloorRoom, revision: number): FloorDocument {
  return { ...document, room: { ...document.room, revision }, saved: { ...room, revision } };
}

export function isDirty({ room, saved }: FloorDocument): boolean {
  return !sameContent(room, saved);
}
