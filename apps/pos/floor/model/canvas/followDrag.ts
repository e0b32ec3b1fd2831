'worklet';

import { clamp } from '@/lib/clamp';
import { along, distance, minus, type Point, rotate, snap } from '@/lib/geometry';
import { MAX_TABLE_SIDE, MIN_TABLE_SIDE } from '../floorRecords';
import { SEAT_PITCH } from '../tables/seating';
import { insideWorld, limitedShift } from '../world';
import { type DragPreview, idlePreview } from './dragPreview';
import type { EditingDrag, ResizeDrag } from './startDrag';

const ROTATION_STEP = 15;

function reachAlong(direction: Point, delta: Point): number {
  return delta.x * direction.x + delta.y * direction.y;
}

function degreesFrom(centre: Point, point: Point): number {
  return (Math.atan2(point.y - centre.y, point.x - centre.x) * 180) / Math.PI;
}

/** The opposite edge stays put; a finger that crosses it lays the table out on its far side. */
function resizePreview({ table, edge }: ResizeDrag, delta: Point): DragPreview | null {
  const outwards = rotate(edge, table.rotation);
  const sideways = edge.x !== 0;
  const before = sideways ? table.width : table.height;
  const span = before + reachAlong(outwards, delta);
  const size = clamp(snap(Math.abs(span), SEAT_PITCH), MIN_TABLE_SIDE, MAX_TABLE_SIDE);
  const centre = along(table, outwards, ((span < 0 ? -size : size) - before) / 2);
  if (distance(centre, insideWorld(centre)) > 0) return null;
  const round = table.shape === 'circle';
  return {
    ...idlePreview,
    kind: 'resize',
    dx: centre.x - table.x,
    dy: centre.y - table.y,
    width: sideways || round ? size : table.width,
    height: !sideways || round ? size : table.height,
  };
}

/** The preview for a finger now at this world point, or null when the last one should stay. */
export function followDrag(drag: EditingDrag, origin: Point, finger: Point): DragPreview | null {
  const delta = minus(finger, origin);
  switch (drag.kind) {
    case 'move':
    case 'points': {
      const shift = limitedShift(delta, drag.step, drag.limits);
      return { ...idlePreview, kind: drag.kind, dx: shift.x, dy: shift.y };
    }
    case 'resize':
      return resizePreview(drag, delta);
    case 'rotate': {
      const turn = degreesFrom(drag.table, finger) - degreesFrom(drag.table, origin);
      return { ...idlePreview, kind: 'rotate', rotation: snap(turn, ROTATION_STEP) };
    }
    case 'radius': {
      const { outward, radiusPerUnit, maxRadius } = drag.handle;
      const radius = Math.round(drag.radius - reachAlong(outward, delta) * radiusPerUnit);
      return { ...idlePreview, kind: 'radius', radius: clamp(radius, 0, maxRadius) };
    }
  }
}
