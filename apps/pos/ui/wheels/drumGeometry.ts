import { clamp } from '@/lib/clamp';

/** A wheel's rows. Positions are counted in rows; a looping wheel's may run past either end. */
export interface Ring {
  count: number;
  loop: boolean;
}

function wrap(value: number, length: number): number {
  'worklet';
  return ((value % length) + length) % length;
}

export function limitPosition(position: number, { count, loop }: Ring): number {
  'worklet';
  return loop ? position : clamp(position, 0, count - 1);
}

/** The row on the centre line. */
export function indexAt(position: number, ring: Ring): number {
  'worklet';
  return wrap(Math.round(limitPosition(position, ring)), ring.count);
}

/** How many rows a slot lies after the centre line. On a loop, the shorter way round. */
export function distanceOf(slot: number, position: number, { count, loop }: Ring): number {
  'worklet';
  return loop ? wrap(slot - position + count / 2, count) - count / 2 : slot - position;
}

/** The slots that draw a wheel: one per row, with a short loop repeated until it fills the face. */
export function slotsOf({ count, loop }: Ring, reach: number): Ring {
  return { loop, count: loop && count > 0 ? count * Math.ceil((2 * reach + 1) / count) : count };
}
