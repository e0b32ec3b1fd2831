import { clamp } from '@/lib/clamp';
import { type FloorRoom, type FloorShape, type FloorTable, shapesOf } from './floorRecords';
import { along, edgesOf, type Point, rotate, WORLD_SIZE } from './world';

/** World point p is drawn at p × zoom + (x, y). */
export interface FloorCamera {
  x: number;
  y: number;
  zoom: number;
}

export interface ViewSize {
  width: number;
  height: number;
}

export const MIN_ZOOM = 0.15;
export const MAX_ZOOM = 3;
export const HOME_CAMERA: FloorCamera = { x: 0, y: 0, zoom: 1 };
const MAX_OFFSET = 14_000;
const WORLD_CENTRE = WORLD_SIZE / 2;
/** World units around a table top that hold its chairs. */
export const CHAIR_ROOM = 50;
const FIT_MARGIN = { x: 50, y: 70 };

/** A room stores its view as a scaling about the world's centre, followed by a shift. */
export function readCamera({ viewport_x = 0, viewport_y = 0, viewport_scale = 1 }: FloorRoom): FloorCamera {
  const shift = WORLD_CENTRE * (1 - viewport_scale);
  return { x: viewport_x + shift, y: viewport_y + shift, zoom: viewport_scale };
}

export function withCamera(room: FloorRoom, { x, y, zoom }: FloorCamera): FloorRoom {
  const shift = WORLD_CENTRE * (1 - zoom);
  return { ...room, viewport_x: x - shift, viewport_y: y - shift, viewport_scale: zoom };
}

export function toWorld(camera: FloorCamera, viewPoint: Point): Point {
  'worklet';
  return { x: (viewPoint.x - camera.x) / camera.zoom, y: (viewPoint.y - camera.y) / camera.zoom };
}

export function cameraShowing(worldPoint: Point, viewPoint: Point, wantedZoom: number): FloorCamera {
  'worklet';
  const zoom = clamp(wantedZoom, MIN_ZOOM, MAX_ZOOM);
  return { ...along(viewPoint, worldPoint, -zoom), zoom };
}

/** Keeps a world point under the fingers, as far as the camera may stray. */
export function followFingers(worldPoint: Point, fingers: Point, wantedZoom: number): FloorCamera {
  'worklet';
  const { x, y, zoom } = cameraShowing(worldPoint, fingers, wantedZoom);
  return { x: clamp(x, -MAX_OFFSET, MAX_OFFSET), y: clamp(y, -MAX_OFFSET, MAX_OFFSET), zoom };
}

const centreOf = ({ width, height }: ViewSize): Point => ({ x: width / 2, y: height / 2 });

export function zoomBy(camera: FloorCamera, step: number, view: ViewSize): FloorCamera {
  return cameraShowing(toWorld(camera, centreOf(view)), centreOf(view), camera.zoom + step);
}

/** Two opposite corners of the upright box around a table and its chairs. */
function tableCorners(table: FloorTable): Point[] {
  const { x: cos, y: sin } = rotate({ x: 1, y: 0 }, table.rotation);
  const reach = {
    x: (Math.abs(cos) * table.width + Math.abs(sin) * table.height) / 2 + CHAIR_ROOM,
    y: (Math.abs(sin) * table.width + Math.abs(cos) * table.height) / 2 + CHAIR_ROOM,
  };
  return [along(table, reach, -1), along(table, reach, 1)];
}

/** A line reaches half its thickness beyond its points. */
function shapeCorners({ points, thickness }: FloorShape): Point[] {
  const reach = { x: thickness / 2, y: thickness / 2 };
  return points.flatMap((point) => [along(point, reach, -1), along(point, reach, 1)]);
}

export function fitRoom(room: FloorRoom, view: ViewSize): FloorCamera {
  const corners = [...room.tables.flatMap(tableCorners), ...shapesOf(room).flatMap(shapeCorners)];
  if (corners.length === 0 || view.width === 0 || view.height === 0) return { x: 40, y: 40, zoom: 1 };
  const { left, top, right, bottom } = edgesOf(corners);
  const zoom = Math.min(
    (view.width - 2 * FIT_MARGIN.x) / Math.max(1, right - left),
    (view.height - 2 * FIT_MARGIN.y) / Math.max(1, bottom - top),
  );
  return cameraShowing({ x: (left + right) / 2, y: (top + bottom) / 2 }, centreOf(view), zoom);
}
