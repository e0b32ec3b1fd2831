import { errorMessage } from '@/lib/errors';
import { createStore, patchStore } from '@/lib/store';
import { type CanvasSubject, type CanvasTool, canvasTools } from '../../model/canvas/canvasScene';
import {
  type FloorPoint,
  type FloorRoom,
  type FloorShape,
  findShape,
  findTable,
} from '../../model/floorRecords';

/** The canvas owns neither the room nor the selection: it reads them from its host and asks for changes. */
export interface EditorHost extends CanvasSubject {
  /** Every gesture and control is off, and no edit is handed over. */
  disabled?: boolean;
  onSelect(id: string): void;
  /** One whole new room for each edit. */
  onChange?(room: FloorRoom): void;
  onTool?(tool: CanvasTool): void;
  /** The room with the shape just drawn, to be saved at once. */
  onSaveDrawing?(room: FloorRoom): void;
}

export interface CanvasEditorState {
  /** The points placed so far; null while no shape is being drawn. */
  drawing: FloorPoint[] | null;
  redoPoints: FloorPoint[];
  pointSelection: readonly number[];
  error: string;
  /** Rises with every finished drag, so that even one that changed nothing ends its preview. */
  finishedDrags: number;
}

export const NO_POINTS: readonly number[] = [];

/** An undo can take away points that are still selected. */
export function validPoints(shape: FloorShape | undefined, selection: readonly number[]): readonly number[] {
  return shape ? selection.filter((index) => index < shape.points.length) : NO_POINTS;
}

export function createEditorCore(host: () => EditorHost) {
  const store = createStore<CanvasEditorState>({
    drawing: null,
    redoPoints: [],
    pointSelection: NO_POINTS,
    error: '',
    finishedDrags: 0,
  });
  const set = (patch: Partial<CanvasEditorState>) => patchStore(store, patch);

  return {
    host,
    store,
    set,
    selectPoints: (pointSelection: readonly number[] = NO_POINTS) => set({ pointSelection }),

    /** The selected shape and its selected points, while those can be edited. */
    editedShape() {
      const { room, selectedId, editing } = host();
      const shape = editing ? findShape(room, selectedId) : undefined;
      return shape && { shape, indexes: validPoints(shape, store.get().pointSelection) };
    },

    /** A refused edit becomes the error text, and the rest of it does not happen. */
    attempt(edit: () => void) {
      try {
        edit();
      } catch (error) {
        set({ error: errorMessage(error, String(error)) });
      }
    },

    mutate(room: FloorRoom) {
      if (host().disabled) return;
      host().onChange?.(room);
      set({ error: '' });
    },

    /** The selection step of a tap. In the editor, tapping the selected table again takes its next tool. */
    pick(id: string) {
      const { room, selectedId, editing, tool = 'move', onSelect, onTool } = host();
      if (editing) set({ pointSelection: NO_POINTS, error: '' });
      onSelect(id);
      if (!editing || !findTable(room, id)) return;
      onTool?.(id === selectedId ? (canvasTools[canvasTools.indexOf(tool) + 1] ?? 'locked') : 'move');
    },
  };
}

export type EditorCore = ReturnType<typeof createEditorCore>;
