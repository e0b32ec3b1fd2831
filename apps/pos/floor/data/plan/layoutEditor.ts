import { toWorld } from '@/lib/camera';
import { errorMessage } from '@/lib/errors';
import type { Point } from '@/lib/geometry';
import { showNotices, withdraw } from '@/ui/notices/showNotices';
import type { CanvasTool } from '../../model/canvas/canvasScene';
import type { DrawingAction, DrawingState } from '../../model/canvas/drawingCommand';
import {
  acknowledge,
  changeDocument,
  createDocument,
  type FloorDocument,
  isDirty,
  travel,
} from '../../model/document/floorDocument';
import { addTable, removeElement } from '../../model/floorEditOperations';
import { type FloorRoom, type FloorTable, findTable } from '../../model/floorRecords';
import { readCamera, withCamera } from '../../model/roomCamera';
import { allocateSeats } from '../../model/tables/seating';
import { newTable, replaceTable, withFreeLabel } from '../../model/tables/tableEdits';
import { writeDraft } from '../floorDrafts';
import { listRooms, loadRoom, overwriteRoom } from '../floorRooms';
import { type FloorPlanCore, IN_STEP } from './floorPlanCore';
import { type FloorPlanState, savedRoom } from './floorPlanState';

/** Where on the canvas the toolbar puts a new table. */
const NEW_TABLE_VIEW_POINT = { x: 200, y: 200 };

const LAYOUT_CHANGED = 'Layout changed';

const CLOSED = {
  editing: false,
  selectedId: '',
  drawingCommand: null,
  discardAsked: false,
} satisfies Partial<FloorPlanState>;

/** What the toolbar and the canvas do to the room's document, up to saving or discarding it. */
export function createLayoutEditor(core: FloorPlanCore) {
  const { restaurantId, get, set } = core;

  /** One undo step. Answers whether it was taken; a refusal becomes the room error. */
  function edit(change: (room: FloorRoom) => FloorRoom): boolean {
    const { document, busy } = get();
    if (!document || busy) return false;
    try {
      const room = change(document.room);
      if (room.id !== document.room.id) return false;
      core.setDocument(changeDocument(document, room), { roomError: '' });
      return true;
    } catch (error) {
      core.showError(error);
      return false;
    }
  }

  /** A wheel may settle after the selection has moved on; its choice is then dropped. */
  function editSelectedTable(id: string, change: (table: FloorTable, room: FloorRoom) => FloorTable) {
    if (id !== get().selectedId) return;
    edit((room) => {
      const table = findTable(room, id);
      return table ? replaceTable(room, change(table, room)) : room;
    });
  }

  function placeTable(shape: FloorTable['shape'], near = toWorld(core.camera.get(), NEW_TABLE_VIEW_POINT)) {
    const added = edit((room) => addTable(room, newTable(room, shape, near)));
    if (added) set({ tool: 'move', selectedId: get().document?.room.tables.at(-1)?.id ?? '' });
  }

  function step(redo: boolean) {
    const { document, busy } = get();
    if (document && !busy) core.setDocument(travel(document, redo));
  }

  function commandDrawing(action: DrawingAction) {
    const { roomId, drawingCommand } = get();
    set({ drawingCommand: { roomId, action, sequence: (drawingCommand?.sequence ?? 0) + 1 } });
  }

  /** An undo brings this device's own layout back. */
  function startFromStored() {
    const { document } = get();
    const stored = savedRoom(get());
    if (document && stored) core.setDocument(changeDocument({ ...document, saved: stored }, stored), IN_STEP);
    withdraw(LAYOUT_CHANGED);
  }

  /** Nothing but its answer replaces theirs: another press of "Save layout" may come before anybody has read this. */
  function tellOfTheirs() {
    const message = 'Another device has changed this room. Your layout is not saved yet.';
    const actions = [
      { label: 'Start from theirs', onPress: startFromStored },
      { label: 'Replace theirs', onPress: () => void store(true) },
    ];
    // Whoever has left the editor during the save, perhaps for the PIN pad, is asked once they are back in it.
    showNotices([{ kind: 'info', title: LAYOUT_CHANGED, message, actions: get().editing ? actions : [] }]);
  }

  function open() {
    set({ editing: true, selectedId: '', drawingCommand: null });
    // Unsaved changes of days ago come back, and saving them would remove what others have added since.
    const { conflict, remoteRoom } = get();
    if (conflict && remoteRoom) tellOfTheirs();
  }

  /** The room as another device has saved it since. It is not followed while the editor is open, perhaps for hours. */
  async function findNewerRoom({ room }: FloorDocument): Promise<FloorRoom | null> {
    const { remoteRoom } = get();
    // Known from the last press: asking again would keep the notice's answer waiting.
    if (remoteRoom?.id === room.id && remoteRoom.revision !== room.revision) return remoteRoom;
    const listed = (await listRooms(restaurantId)).find(({ id }) => id === room.id);
    if (!listed || listed.revision === room.revision) return null;
    return withCamera(await loadRoom(restaurantId, room.id), readCamera(room));
  }

  function close(patch?: Partial<FloorPlanState>) {
    set({ ...CLOSED, ...patch });
    withdraw(LAYOUT_CHANGED);
  }

  async function store(replacesTheirs: boolean) {
    const { document, conflict, busy } = get();
    if (busy) return;
    if (!document || !(isDirty(document) || conflict || replacesTheirs)) return set(CLOSED);
    await core.exclusively(async () => {
      const remoteRoom = replacesTheirs ? null : await findNewerRoom(document);
      if (remoteRoom) {
        set({ remoteRoom });
        return tellOfTheirs();
      }
      const saved = acknowledge(document, document.room, await overwriteRoom(restaurantId, document.room));
      // A request for a table elsewhere may have opened another room meanwhile.
      if (get().roomId === saved.room.id) core.setDocument(saved, { ...IN_STEP, ...CLOSED });
      else core.keepDocument(saved);
      core.listRoom(saved.room);
      showNotices([{ kind: 'success', title: 'Layout saved', message: '' }]);
    });
  }

  const save = () => store(false);

  const discard = () =>
    core.exclusively(
      async () => {
        const base = savedRoom(get());
        // Reservations can open the editor without a room; there must still be a way out.
        if (!base) return close();
        set({ discardError: '' });
        const document = createDocument(base);
        // Stored first: were the write to fail unseen, the changes would be back after a restart.
        await writeDraft(restaurantId, base.id, document);
        core.keepDocument(document, { stored: true });
        if (get().roomId === base.id) close({ ...IN_STEP, document });
      },
      (error) => set({ discardError: errorMessage(error, String(error)) }),
    );

  return {
    open,
    /** Closes the editor and keeps its unsaved changes in the room's draft. */
    leave: () => close(),
    askToDiscard: () => set({ discardAsked: true, discardError: '' }),
    keepEditing: () => set({ discardAsked: false }),
    discard,
    save,
    undo: () => step(false),
    redo: () => step(true),
    commandDrawing,
    changeRoom: (room: FloorRoom) => void edit(() => room),
    saveDrawing(room: FloorRoom) {
      if (edit(() => room)) void save();
    },
    add: (kind: 'circle' | 'rectangle' | 'shape') =>
      kind === 'shape' ? commandDrawing('start') : placeTable(kind),
    addTableAt(roomId: string, point: Point) {
      if (roomId === get().roomId) placeTable('rectangle', point);
    },
    relabel: (id: string, letter: string, number: number) =>
      editSelectedTable(id, (table, room) => withFreeLabel(room, table, letter, number)),
    setSeating: (id: string, arrangement: string) =>
      editSelectedTable(id, (table) => allocateSeats({ ...table, seating_arrangement: arrangement })),
    remove(id: string) {
      if (id === get().selectedId && edit((room) => removeElement(room, id))) set({ selectedId: '' });
    },
    setTool: (tool: CanvasTool) => set({ tool }),
    setDrawing: (drawing: DrawingState) => set({ drawing }),
    setSelectedPointCount: (selectedPointCount: number) => set({ selectedPointCount }),
  };
}
