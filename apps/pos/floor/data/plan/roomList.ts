import { whenOnline } from '@/backend/posConnection';
import { createLatestRequest } from '@/lib/latestRequest';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { createTimer } from '@/lib/timer';
import { createDocument, isDirty } from '../../model/document/floorDocument';
import type { RoomSummary } from '../../model/floorRecords';
import { readCamera, withCamera } from '../../model/roomCamera';
import { listRooms, loadRoom, readRoomIndex, watchRooms } from '../floorRooms';
import { type FloorPlanCore, IN_STEP } from './floorPlanCore';
import { savedRoom } from './floorPlanState';

const RELOAD_DELAY_MS = 250;

/** Keeps the list of rooms, and through its revisions the shown room, in step with the backend. */
export function createRoomList(core: FloorPlanCore, selectRoom: (roomId: string) => Promise<void>) {
  const { restaurantId, get, set } = core;
  const reading = createLatestRequest();

  async function readList(): Promise<RoomSummary[]> {
    try {
      return await whenOnline(() => listRooms(restaurantId));
    } catch (error) {
      const stored = await readRoomIndex(restaurantId);
      if (!stored) throw error;
      return stored;
    }
  }

  async function followRevision(rooms: RoomSummary[], signal: AbortSignal) {
    const { document } = get();
    if (!document) return;
    const listed = rooms.find(({ id }) => id === document.room.id);
    // Removed elsewhere: the room stays on screen, and saving writes it back.
    if (!listed) return set({ conflict: true });
    if (listed.revision === savedRoom(get())?.revision) return;

    const loaded = await loadRoom(restaurantId, listed.id);
    if (signal.aborted || get().document !== document || get().editing || get().busy) return;
    const room = withCamera(loaded, readCamera(document.room));
    if (isDirty(document)) set({ remoteRoom: room, conflict: room.revision !== document.room.revision });
    else core.setDocument(createDocument(room), IN_STEP);
  }

  async function reloadRooms() {
    const signal = reading.begin();
    try {
      const rooms = await readList();
      if (signal.aborted) return;
      core.setRooms(rooms);
      const [first] = rooms;
      if (first && !get().document) void selectRoom(get().roomId || first.id);
      else await followRevision(rooms, signal);
    } catch (error) {
      if (!signal.aborted) core.reportLoadFailure(error);
    }
    // With a room selected, it is that room's load that ends the wait.
    if (!signal.aborted && !get().roomId) set({ loading: false });
  }

  /** Follows other devices' saves until stopped. The watch also fires at its start and after every gap. */
  function watch(): Unsubscribe {
    const wait = createTimer();
    const schedule = () => wait.start(RELOAD_DELAY_MS, () => (get().busy ? schedule() : void reloadRooms()));
    return joined([watchRooms(restaurantId, schedule), wait.cancel]);
  }

  return { reloadRooms, watch, cancel: reading.cancel };
}
