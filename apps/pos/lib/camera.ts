import { clamp } from './clamp';
import { along, type Point, type Size } from './geometry';

/** World point p is drawn at p × zoom + (x, y). */
export interface FloorCamera extends Point {
  zoom: number;
}

export const MIN_ZOOM = 0.15;
export const MAX_ZOOM = 3;
export const HOME_CAMERA: FloorCamera = { x: 0, y: 0, zoom: 1 };
const MAX_OFFSET = 14_000;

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

export const centreOf = ({ width, height }: Size): Point => ({ x: width / 2, y: height / 2 });

export function zoomBy(camera: FloorCamera, step: number, view: Size): FloorCamera {
  return cameraShowing(toWorld(camera, centreOf(view)), centreOf(view), camera.zoom + step);
}
