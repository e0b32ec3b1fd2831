import { distance, type Point, samePoint } from '@/lib/geometry';
import { POINT_REACH } from '../../model/canvas/canvasScene';
import { addShape } from '../../model/floorEditOperations';
import { MAX_POINTS, MAX_SHAPES, shapesOf, TOO_MANY_POINTS } from '../../model/floorRecords';
import { newShape } from '../../model/shapes/shapeEdits';
import { snapDrawingPoint } from '../../model/shapes/shapeMoves';
import { type EditorCore, NO_POINTS } from './editorCore';

/** Drawing a new shape, point by point. */
export function createShapeDrawing({ host, store, set, mutate }: EditorCore) {
  const cancel = () => set({ drawing: null, redoPoints: [] });

  function start() {
    if (shapesOf(host().room).length >= MAX_SHAPES)
      return set({ error: 'This room already has 200 shapes.' });
    host().onSelect('');
    set({ drawing: [], redoPoints: [], pointSelection: NO_POINTS, error: '' });
  }

  /** With too few points the drawing goes on. */
  function commitDrawing({ closed = false, save = false } = {}) {
    const { drawing } = store.get();
    if (!drawing || drawing.length < (closed ? 3 : 2)) return;
    const { room, onSaveDrawing, onSelect } = host();
    const shape = newShape(room, drawing, closed);
    (save ? onSaveDrawing : mutate)?.(addShape(room, shape));
    cancel();
    onSelect(shape.id);
  }

  function addPoint(tap: Point, zoom: number) {
    const drawing = store.get().drawing ?? [];
    const closingPoint = drawing.length >= 3 ? drawing[0] : undefined;
    if (closingPoint && distance(tap, closingPoint) * zoom < POINT_REACH)
      return commitDrawing({ closed: true });
    if (drawing.length >= MAX_POINTS) return set({ error: TOO_MANY_POINTS });
    const last = drawing.at(-1);
    const point = snapDrawingPoint(tap, last);
    if (closingPoint && samePoint(point, closingPoint)) return commitDrawing({ closed: true });
    if (!last || !samePoint(point, last)) set({ drawing: [...drawing, point], redoPoints: [] });
  }

  function undo() {
    const { drawing, redoPoints } = store.get();
    if (drawing) set({ drawing: drawing.slice(0, -1), redoPoints: [...redoPoints, ...drawing.slice(-1)] });
  }

  function redo() {
    const { drawing, redoPoints } = store.get();
    if (drawing) set({ drawing: [...drawing, ...redoPoints.slice(-1)], redoPoints: redoPoints.slice(0, -1) });
  }

  return { start, cancel, commitDrawing, addPoint, undo, redo };
}
