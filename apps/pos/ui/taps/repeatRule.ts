/** A tap that comes this soon after another, and this near to it, is the same finger coming down again. */
export const REPEAT_MS = 500;
export const REPEAT_REACH = 28;
/** So is one this near. Either may still be meant for a neighbour of what the first one touched. */
export const WIDE_REACH = 44;
/** Several taps that are meant for one card follow each other this soon. */
export const QUICK_MS = 230;
/** Staff who doubt that a press has counted press again, mostly within this time. */
export const DOUBT_MS = 1_200;
/** A finger that lands this soon after a change was already on its way to what stood there before. */
export const UNSEEN_MS = 400;
/** What changes this soon after a tap is that tap's doing, so staff expect it. */
export const EXPECTED_MS = 250;
/** A finger that slips over the edge of a control lands no further than this into the next. */
export const EDGE = 8;

export interface Spot {
  x: number;
  y: number;
}

export interface TimedSpot extends Spot {
  at: number;
}

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** How far the spot lies from the nearest edge; negative if it lies outside. */
export const depthWithin = ({ left, top, right, bottom }: Box, { x, y }: Spot) =>
  Math.min(x - left, right - x, y - top, bottom - y);

export function isWithinReach(one: Spot, other: Spot, reach: number): boolean {
  'worklet';
  return Math.hypot(one.x - other.x, one.y - other.y) <= reach;
}

export function repeats(touch: TimedSpot, tap: TimedSpot | null, reach: number, pauseMs?: number): boolean {
  'worklet';
  // Not as the parameter's default: from there a worklet does not reach this module's constants.
  const pause = pauseMs ?? REPEAT_MS;
  return tap !== null && touch.at - tap.at < pause && isWithinReach(touch, tap, reach);
}
