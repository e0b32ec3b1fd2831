import { cameraShowing, centreOf, type FloorCamera } from '@/lib/camera';
import { along, edgesOf, type Point, rotate, type Size } from '@/lib/geometry';
import { type FloorRoom, type FloorShape, type FloorTable, shapesOf } from './floorRecords';
import { WORLD_SIZE } from './world';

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

export function fitRoom(room: FloorRoom, view: Size): FloorCamera {
  const corners = [...room.tables.flatMap(tableCorners), ...shapesOf(room).flatMap(shapeCorners)];
  if (corners.length === 0 || view.width === 0 || view.height === 0) return { x: 40, y: 40, zoom: 1 };
  const { left, top, right, bottom } = edgesOf(corners);
  const zoom = Math.min(
    (view.width - 2 * FIT_MARGIN.x) / Math.max(1, right - left),
    (view.height - 2 * FIT_MARGIN.y) / Math.max(1, bottom - top),
  );
  return cameraShowing({ x: (left + right) / 2, y: (top + bottom) / 2 }, centreOf(view), zoom);
}
