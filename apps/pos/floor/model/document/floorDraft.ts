import { isRecord, parseJson } from '@/lib/json';
import {
  type FloorRoom,
  type FloorShape,
  type FloorTable,
  parseRoom,
  parseRoomOfChecked,
  parseShape,
  parseTable,
  shapesOf,
} from '../floorRecords';
import { type FloorDocument, HISTORY_LIMIT } from './floorDocument';

/** Drafts of any other version hold whole rooms. */
const POOLED_VERSION = 2;
const INVALID_DRAFT = 'Invalid saved draft';

type PooledRoom = Omit<FloorRoom, 'tables' | 'shapes'> & { tables: number[]; shapes: number[] };

/**
 * A document as the device stores it. Rooms name their tables and shapes by position in two pools, so a hundred
 * snapshots of a full room take little more space than one.
 */
interface FloorDraft {
  version: typeof POOLED_VERSION;
  room: PooledRoom;
  saved: PooledRoom;
  past: PooledRoom[];
  future: PooledRoom[];
  tables: FloorTable[];
  shapes: FloorShape[];
}

function positionsIn<Element>(pool: Map<Element, number>, elements: Element[]): number[] {
  return elements.map((element) => {
    const known = pool.get(element);
    if (known !== undefined) return known;
    pool.set(element, pool.size);
    return pool.size - 1;
  });
}

export function serializeDocument({ room, saved, past, future }: FloorDocument): string {
  const tables = new Map<FloorTable, number>();
  const shapes = new Map<FloorShape, number>();
  const pack = (each: FloorRoom): PooledRoom => ({
    ...each,
    tables: positionsIn(tables, each.tables),
    shapes: positionsIn(shapes, shapesOf(each)),
  });
  const rooms = { room: pack(room), saved: pack(saved), past: past.map(pack), future: future.map(pack) };
  return JSON.stringify({
    version: POOLED_VERSION,
    ...rooms,
    tables: [...tables.keys()],
    shapes: [...shapes.keys()],
  } satisfies FloorDraft);
}

function listOf(value: unknown): unknown[] {
  if (!Array.isArray(value)) throw new Error(INVALID_DRAFT);
  return value;
}

/** Checks each entry once, when it is first named, and hands out that same record from then on. */
function poolReader<Element>(pool: unknown, parse: (entry: unknown) => Element) {
  const entries = listOf(pool);
  const records = new Map<unknown, Element>();
  return (position: unknown): Element => {
    const record =
      records.get(position) ?? parse(typeof position === 'number' ? entries[position] : undefined);
    records.set(position, record);
    return record;
  };
}

function pooledRoomReader(draft: Record<string, unknown>) {
  const tableAt = poolReader(draft.tables, parseTable);
  const shapeAt = poolReader(draft.shapes, parseShape);
  return (stored: unknown): FloorRoom => {
    if (!isRecord(stored)) throw new Error(INVALID_DRAFT);
    const tables = listOf(stored.tables).map(tableAt);
    return parseRoomOfChecked({ ...stored, tables, shapes: listOf(stored.shapes).map(shapeAt) });
  };
}

/** Any fault fails the whole draft: nothing is repaired or skipped. */
export function restoreDocument(text: string): FloorDocument {
  const draft = parseJson(text);
  if (!isRecord(draft)) throw new Error(INVALID_DRAFT);
  const readRoom = draft.version === POOLED_VERSION ? pooledRoomReader(draft) : parseRoom;
  const room = readRoom(draft.room);
  const saved = readRoom(draft.saved);
  if (saved.id !== room.id) throw new Error(INVALID_DRAFT);
  const readHistory = (stored: unknown) => {
    const snapshots = listOf(stored).slice(-HISTORY_LIMIT).map(readRoom);
    if (snapshots.some(({ id }) => id !== room.id)) throw new Error('Invalid draft history');
    return snapshots;
  };
  return { room, saved, past: readHistory(draft.past), future: readHistory(draft.future) };
}
