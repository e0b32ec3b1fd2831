import { checkPosConnection } from '@/backend/posConnection';
import { type FloorCamera, HOME_CAMERA } from '@/lib/camera';
import { errorMessage } from '@/lib/errors';
import { sameJson } from '@/lib/json';
import { isConnectionError } from '@/lib/posErrorMessages';
import { createStore, patchStore, runAlone } from '@/lib/store';
import type { FloorDocument } from '../../model/document/floorDocument';
import { type FloorRoom, type RoomSummary, summaryOf } from '../../model/floorRecords';
import { writeDraft } from '../floorDrafts';
import { writeRoomIndex } from '../floorRooms';
import { type FloorPlanState, initialFloorPlan } from './floorPlanState';

const CACHED_DOCUMENTS = 4;
const DRAFT_NOT_STORED =
  'The layout is in memory, but could not be stored on this device. Save before closing the app.';

/** The state of one restaurant's floor plan, and the steps that its operations share. */
export function createFloorPlanCore(restaurantId: string) {
  const store = createStore(initialFloorPlan);
  const set = (patch: Partial<FloorPlanState>) => patchStore(store, patch);
  const recentDocuments = new Map<string, FloorDocument>();
  const showError = (error: unknown) => set({ roomError: errorMessage(error, String(error)) });

  function keepDocument(document: FloorDocument, { stored = false } = {}) {
    const { id } = document.room;
    recentDocuments.delete(id);
    recentDocuments.set(id, document);
    for (const oldest of [...recentDocuments.keys()].slice(0, -CACHED_DOCUMENTS))
      recentDocuments.delete(oldest);
    if (!stored) writeDraft(restaurantId, id, document).catch(() => set({ roomError: DRAFT_NOT_STORED }));
  }

  function setRooms(rooms: RoomSummary[]) {
    if (store.get().roomsLoaded && sameJson(rooms, store.get().rooms)) return;
    set({ rooms, roomsLoaded: true });
    writeRoomIndex(restaurantId, rooms).catch(() =>
      showError('Could not store the room list on this device.'),
    );
  }

  return {
    restaurantId,
    store,
    get: store.get,
    set,
    /** Kept out of the state: nothing is drawn again for it. */
    camera: createStore<FloorCamera>(HOME_CAMERA),
    recentDocuments,
    keepDocument,
    setRooms,
    showError,

    /** Makes the document current, together with whatever else changes with it, and writes its draft. */
    setDocument(document: FloorDocument, patch: Partial<FloorPlanState> = {}) {
      keepDocument(document);
      set({ ...patch, document });
    },

    /** Brings the room's entry in the list up to date, or adds it. */
    listRoom(room: FloorRoom) {
      const { rooms } = store.get();
      const listed = rooms.some(({ id }) => id === room.id);
      setRooms(
        listed
          ? rooms.map((each) => (each.id === room.id ? summaryOf(room) : each))
          : [...rooms, summaryOf(room)],
      );
    },

    /** Nobody asked for this load, so a lost connection is not worth a notice. */
    reportLoadFailure(error: unknown) {
      if (isConnectionError(error)) checkPosConnection();
      else showError(error);
    },

    /** Runs a layout operation, unless one is running. */
    exclusively(work: () => Promise<void>, onFailure: (error: unknown) => void = showError) {
      const attempt = () => {
        set({ roomError: '' });
        return work();
      };
      return runAlone(store, attempt, onFailure);
    },
  };
}

export type FloorPlanCore = ReturnType<typeof createFloorPlanCore>;

/** The document is based on the backend's room again. */
export const IN_STEP = { remoteRoom: null, conflict: false } satisfies Partial<FloorPlanState>;
