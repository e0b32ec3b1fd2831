import { joined, type Unsubscribe } from '@/lib/listeners';
import type { ReadableStore } from '@/lib/store';
import { createFloorPlanCore } from './floorPlanCore';
import type { FloorPlanState } from './floorPlanState';
import { createLayoutEditor } from './layoutEditor';
import { createRoomDocuments } from './roomDocuments';
import { createRoomList } from './roomList';

/** A restaurant's rooms, the one that is shown, and its layout editor. Every action keeps its identity. */
export function createFloorPlan(restaurantId: string) {
  const core = createFloorPlanCore(restaurantId);
  const documents = createRoomDocuments(core);
  const list = createRoomList(core, documents.selectRoom);
  const store: ReadableStore<FloorPlanState> = core.store;

  return {
    restaurantId,
    store,
    /** Makes the first load. Stopping drops the answers still on their way. */
    start(): Unsubscribe {
      void list.reloadRooms();
      return joined([list.cancel, documents.cancel]);
    },
    watch: list.watch,
    reloadRooms: list.reloadRooms,
    selectRoom: documents.selectRoom,
    reloadRoom: documents.reloadRoom,
    createRoom: documents.createRoom,
    /** The last view of the shown room. */
    camera: core.camera.get,
    storeCamera: documents.storeCamera,
    select: (selectedId: string) => core.set({ selectedId }),
    editor: createLayoutEditor(core),
  };
}

export type FloorPlan = ReturnType<typeof createFloorPlan>;
