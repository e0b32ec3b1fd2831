import { whenOnline } from '@/backend/posConnection';
import type { FloorCamera } from '@/lib/camera';
import { createLatestRequest } from '@/lib/latestRequest';
import { assetId } from '../../model/assetId';
import { createDocument, type FloorDocument, isDirty } from '../../model/document/floorDocument';
import type { FloorRoom } from '../../model/floorRecords';
import { readCamera, withCamera } from '../../model/roomCamera';
import { readDraft, readLocalCamera, writeLocalCamera } from '../floorDrafts';
import { loadRoom, saveRoom } from '../floorRooms';
import { type FloorPlanCore, IN_STEP } from './floorPlanCore';

interface OpenedRoom {
  document: FloorDocument;
  remoteRoom: FloorRoom | null;
}

/** Unsaved changes always win; a clean draft is kept, for its history, while it is still current. */
function reconcile(draft: FloorDocument | null, loaded: FloorRoom): OpenedRoom {
  if (draft && isDirty(draft)) return { document: draft, remoteRoom: loaded };
  return {
    document: draft?.room.revision === loaded.revision ? draft : createDocument(loaded),
    remoteRoom: null,
  };
}

function seenThrough(camera: FloorCamera | null, document: FloorDocument): FloorDocument {
  if (!camera) return document;
  return { ...document, room: withCamera(document.room, camera), saved: withCamera(document.saved, camera) };
}

/** Opening, reloading and creating the room that is shown. */
export function createRoomDocuments(core: FloorPlanCore) {
  const { restaurantId, get, set } = core;
  const opening = createLatestRequest();

  async function readRoom(roomId: string): Promise<OpenedRoom> {
    const draft = core.recentDocuments.get(roomId) ?? (await readDraft(restaurantId, roomId));
    try {
      return reconcile(draft, await whenOnline(() => loadRoom(restaurantId, roomId)));
    } catch (error) {
      if (!draft) throw error;
      return { document: draft, remoteRoom: null };
    }
  }

  async function openRoom(roomId: string) {
    const signal = opening.begin();
    set({ ...IN_STEP, roomId, loading: true, document: null, selectedId: '', drawingCommand: null });
    try {
      const [opened, camera] = await Promise.all([readRoom(roomId), readLocalCamera(restaurantId, roomId)]);
      if (signal.aborted) return;
      const { remoteRoom } = opened;
      const document = seenThrough(camera, opened.document);
      const reference = remoteRoom ?? get().rooms.find(({ id }) => id === roomId);
      const conflict = isDirty(document) && !!reference && reference.revision !== document.room.revision;
      core.camera.set(readCamera(document.room));
      core.setDocument(document, { remoteRoom, conflict, loading: false, roomError: '' });
    } catch (error) {
      if (signal.aborted) return;
      core.reportLoadFailure(error);
      set({ loading: false });
    }
  }

  return {
    cancel: opening.cancel,

    async selectRoom(roomId: string) {
      const { document, loading, roomError } = get();
      const wasOutOfReach = !document && !loading && !roomError;
      if (roomId !== get().roomId || wasOutOfReach) await openRoom(roomId);
    },

    /** Takes the backend's room without looking at the draft, and so replaces one that cannot be read. */
    reloadRoom: () =>
      core.exclusively(async () => {
        const room = await loadRoom(restaurantId, get().roomId);
        if (room.id !== get().roomId) return;
        core.camera.set(readCamera(room));
        core.setDocument(createDocument(room), IN_STEP);
        core.listRoom(room);
      }),

    createRoom: () =>
      core.exclusively(async () => {
        const blank = {
          id: assetId(),
          name: `Room ${get().rooms.length + 1}`,
          revision: 0,
          tables: [],
          shapes: [],
        };
        const room = { ...blank, revision: await saveRoom(restaurantId, blank) };
        core.keepDocument(createDocument(room));
        core.listRoom(room);
        set({ editing: true });
        await openRoom(room.id);
      }),

    storeCamera(roomId: string, camera: FloorCamera) {
      if (get().document?.room.id !== roomId) return;
      core.camera.set(camera);
      writeLocalCamera(restaurantId, roomId, camera).catch(() =>
        core.showError('Could not store the room view on this device.'),
      );
    },
  };
}
