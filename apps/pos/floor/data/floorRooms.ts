import { getSupabaseClient } from '@/backend/client';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { answerOf, callRpc } from '@/backend/rpc';
import { watchRealtime } from '@/backend/watchRealtime';
import type { Unsubscribe } from '@/lib/listeners';
import { keyValue } from '@/platform/keyValue';
import {
  type FloorRoom,
  parseRevision,
  parseRoom,
  parseRoomList,
  type RoomSummary,
} from '../model/floorRecords';

const ROOM_COLUMNS =
  'id,name,revision,shapes,viewport_x,viewport_y,viewport_scale,tables:restaurant_tables(*)';

const roomsOf = (restaurantId: string, columns: string) =>
  getSupabaseClient().from('restaurant_rooms').select(columns).eq('restaurant_id', restaurantId);

const indexKey = (restaurantId: string) => `korvel-floor-rooms:v1:${restaurantId}`;

/** Ordered by name. */
export async function listRooms(restaurantId: string): Promise<RoomSummary[]> {
  const rows = await readWithDeadline((signal) =>
    answerOf(roomsOf(restaurantId, 'id,name,revision').order('name'), signal),
  );
  return parseRoomList(rows);
}

export async function loadRoom(restaurantId: string, roomId: string): Promise<FloorRoom> {
  const row = await readWithDeadline((signal) =>
    answerOf(roomsOf(restaurantId, ROOM_COLUMNS).eq('id', roomId).single(), signal),
  );
  return parseRoom(row);
}

async function writeRoom(functionName: string, restaurantId: string, room: FloorRoom): Promise<number> {
  return parseRevision(
    await callRpc(functionName, { p_restaurant_id: restaurantId, p_room: parseRoom(room) }),
  );
}

/** Answers the new revision. Refused when the backend has another revision than the room's. */
export const saveRoom = (restaurantId: string, room: FloorRoom) =>
  writeRoom('save_restaurant_floor_room', restaurantId, room);

/** Answers the new revision, whichever revision the backend had. */
export const overwriteRoom = (restaurantId: string, room: FloorRoom) =>
  writeRoom('overwrite_pos_floor_room', restaurantId, room);

/** The list as last seen on this device. */
export async function readRoomIndex(restaurantId: string): Promise<RoomSummary[] | null> {
  const text = await keyValue.getItem(indexKey(restaurantId));
  return text ? parseRoomList(JSON.parse(text)) : null;
}

export function writeRoomIndex(restaurantId: string, rooms: RoomSummary[]): Promise<void> {
  return keyValue.setItem(indexKey(restaurantId), JSON.stringify(rooms));
}

export function watchRooms(restaurantId: string, refresh: () => void): Unsubscribe {
  return watchRealtime({
    name: `floor-rooms:${restaurantId}`,
    table: 'restaurant_rooms',
    filter: `restaurant_id=eq.${restaurantId}`,
    pollMs: 30_000,
    refresh,
  });
}
