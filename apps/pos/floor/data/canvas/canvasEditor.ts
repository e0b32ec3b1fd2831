import type { Point } from '@/lib/geometry';
import type { PointTarget } from '../../model/canvas/canvasScene';
import { commitDrag, type DragPreview } from '../../model/canvas/dragPreview';
import type { DrawingAction, DrawingCommand } from '../../model/canvas/drawingCommand';
import type { Hit } from '../../model/canvas/hitTesting';
import { duplicateElement } from '../../model/floorEditOperations';
import { createEditorCore, type EditorHost } from './editorCore';
import { createPointEditing, type NearestOnShape } from './pointEditing';
import { createShapeDrawing } from './shapeDrawing';

export interface CanvasTap {
  point: Point;
  zoom: number;
  hit: Hit;
  /** The point of a shape under the finger, which wins over whatever else was hit. */
  target?: PointTarget;
}

/** The main-thread half of the canvas: what taps, finished drags and toolbar commands do to the room. */
export function createCanvasEditor(host: () => EditorHost, nearestOnShape: NearestOnShape) {
  const core = createEditorCore(host);
  const { store, attempt, mutate, pick, selectPoints } = core;
  const drawing = createShapeDrawing(core);
  const points = createPointEditing(core, nearestOnShape);

  function duplicate() {
    const { room, selectedId, disabled, onTool, onSelect } = host();
    if (disabled || store.get().drawing || !selectedId) return;
    attempt(() => {
      const copy = duplicateElement(room, selectedId);
      mutate(copy.room);
      onTool?.('move');
      onSelect(copy.id);
    });
  }

  const commands: Record<DrawingAction, () => void> = {
    start: drawing.start,
    cancel: drawing.cancel,
    done: () => drawing.commitDrawing(),
    save: () => drawing.commitDrawing({ save: true }),
    undo: drawing.undo,
    redo: drawing.redo,
    'finish-points': () => pick(''),
    'delete-point': points.deletePoints,
    duplicate,
  };

  return {
    store,

    tapCanvas({ point, zoom, hit, target }: CanvasTap) {
      if (store.get().drawing) drawing.addPoint(point, zoom);
      else if (target) points.tapPoint(target);
      else if (!points.tapBesidePoints(hit, point)) pick(hit.id);
    },

    finishGesture(preview: DragPreview, indexes: readonly number[]) {
      attempt(() => {
        mutate(commitDrag(host().room, host().selectedId, preview, indexes));
        selectPoints(indexes);
      });
      core.set({ finishedDrags: store.get().finishedDrags + 1 });
    },

    obey({ roomId, action }: DrawingCommand) {
      if (host().editing && roomId === host().room.id) commands[action]();
    },

    /** Whoever changed it, a new selection starts with no points and the move tool. */
    selectionChanged() {
      selectPoints();
      if (host().editing) host().onTool?.('move');
    },

    clearPoints: () => selectPoints(),
    cancelDrawing: drawing.cancel,
  };
}

export type CanvasEditor = ReturnType<typeof createCanvasEditor>;
