import { z } from 'zod';
import { type FloorCamera, MAX_ZOOM, MIN_ZOOM } from '@/lib/camera';
import { parseJson } from '@/lib/json';
import { createKeyedQueue } from '@/lib/serialQueue';
import { keyValue } from '@/platform/keyValue';
import type { FloorDocument } from '../model/document/floorDocument';
import { restoreDocument, serializeDocument } from '../model/document/floorDraft';

const cameraSchema = z.object({ x: z.number(), y: z.number(), zoom: z.number().min(MIN_ZOOM).max(MAX_ZOOM) });

const draftKey = (restaurantId: string, roomId: string) => `korvel-floor-draft:v1:${restaurantId}:${roomId}`;
const cameraKey = (restaurantId: string, roomId: string) => `${draftKey(restaurantId, roomId)}:camera`;

// Reads queue up too, so none sees a draft older than the last write begun before it.
const inTurn = createKeyedQueue();

export async function readDraft(restaurantId: string, roomId: string): Promise<FloorDocument | null> {
  const key = draftKey(restaurantId, roomId);
  const text = await inTurn(key, () => keyValue.getItem(key));
  return text ? restoreDocument(text) : null;
}

/** Null removes the draft. */
export function writeDraft(
  restaurantId: string,
  roomId: string,
  document: FloorDocument | null,
): Promise<void> {
  const key = draftKey(restaurantId, roomId);
  const text = document && serializeDocument(document);
  return inTurn(key, () => (text ? keyValue.setItem(key, text) : keyValue.removeItem(key)));
}

/** A damaged camera reads as none: it must not keep a room, and its unsaved draft, from opening. */
export async function readLocalCamera(restaurantId: string, roomId: string): Promise<FloorCamera | null> {
  const text = await keyValue.getItem(cameraKey(restaurantId, roomId));
  return cameraSchema.safeParse(parseJson(text)).data ?? null;
}

export function writeLocalCamera(restaurantId: string, roomId: string, camera: FloorCamera): Promise<void> {
  return keyValue.setItem(cameraKey(restaurantId, roomId), JSON.stringify(camera));
}
