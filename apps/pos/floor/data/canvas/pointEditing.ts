import { type Point, samePoint } from '@/lib/geometry';
import { type PointTarget, selectedEnd } from '../../model/canvas/canvasScene';
import type { Hit } from '../../model/canvas/hitTesting';
import { type FloorShape, findShape } from '../../model/floorRecords';
import { cutPoints, insertPoint, isOpenEnd, joinPoints, replaceShape } from '../../model/shapes/shapeEdits';
import { snapDrawingPoint } from '../../model/shapes/shapeMoves';
import type { EditorCore } from './editorCore';

/** The nearest point of a shape's centre line, which takes the drawing engine. */
export type NearestOnShape = (shape: FloorShape, point: Point) => Point;

/** Taps and commands on the points of the selected shape. */
export function createPointEditing(core: EditorCore, nearestOnShape: NearestOnShape) {
  const { host, editedShape, selectPoints, attempt, mutate } = core;
  const replace = (shape: FloorShape) => mutate(replaceShape(host().room, shape.id, shape));

  /** From a selected end to another end, joins them; otherwise selects the point, or lets it go. */
  function tapPoint({ shapeId, index }: PointTarget) {
    const edited = editedShape();
    const tapped = findShape(host().room, shapeId);
    if (!edited || !tapped) return;
    const { shape, indexes } = edited;
    if (tapped === shape && indexes.length === 1 && indexes[0] === index) return selectPoints();
    const end = selectedEnd(shape, indexes);
    if (end === undefined || !isOpenEnd(tapped, index)) return selectPoints([index]);
    attempt(() => mutate(joinPoints(host().room, shape.id, end, shapeId, index)));
    selectPoints();
  }

  function insertOnOutline(shape: FloorShape, tap: Point) {
    const point = snapDrawingPoint(nearestOnShape(shape, tap));
    const existing = shape.points.findIndex((each) => samePoint(each, point));
    if (existing >= 0) return selectPoints([existing]);
    replace(insertPoint(shape, point));
    selectPoints();
  }

  /** The new end is selected in its turn, so that further taps keep extending the line. */
  function extend(shape: FloorShape, end: number, tap: Point) {
    const from = shape.points[end];
    const point = snapDrawingPoint(tap, from);
    if (!from || samePoint(point, from)) return;
    replace(insertPoint(shape, point, end));
    selectPoints([end === 0 ? 0 : end + 1]);
  }

  /** A tap that missed every point. Answers whether it edited the shape rather than changing the selection. */
  function tapBesidePoints(hit: Hit, tap: Point): boolean {
    const edited = editedShape();
    if (!edited || edited.indexes.length === 0) return false;
    const { shape, indexes } = edited;
    const end = selectedEnd(shape, indexes);
    if (hit.id === shape.id && hit.onEdge) attempt(() => insertOnOutline(shape, tap));
    else if (hit.id === '' && end !== undefined) attempt(() => extend(shape, end, tap));
    else return false;
    return true;
  }

  function deletePoints() {
    const edited = editedShape();
    if (!edited || edited.indexes.length === 0) return;
    attempt(() => {
      mutate(cutPoints(host().room, edited.shape.id, edited.indexes));
      selectPoints();
    });
  }

  return { tapPoint, tapBesidePoints, deletePoints };
}
