/** A tap that comes this soon after another, and this near to it, is the same finger coming down again. */
export const REPEAT_MS = 500;
export const REPEAT_REACH = 28;

export interface Spot {
  x: number;
  y: number;
}

export interface TimedSpot extends Spot {
  at: number;
}

export function isWithinReach(one: Spot, other: Spot): boolean {
  'worklet';
  return Math.hypot(one.x - other.x, one.y - other.y) <= REPEAT_REACH;
}

export function repeats(touch: TimedSpot, tap: TimedSpot | null): boolean {
  'worklet';
  return tap !== null && touch.at - tap.at < REPEAT_MS && isWithinReach(touch, tap);
}
