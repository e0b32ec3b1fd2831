import type { ScrollViewProps } from 'react-native';
import { clamp } from '@/lib/clamp';

export type Snapping = Pick<
  ScrollViewProps,
  'snapToInterval' | 'snapToOffsets' | 'disableIntervalMomentum' | 'decelerationRate'
>;

/** A release faster than this (units per ms) always moves on, however short the drag was. */
const FLICK_SPEED = 0.3;
/** A fling carries as far as its release speed would in this many ms. */
const CARRY_MS = { fast: 150, normal: 350 };

export const snaps = ({ snapToInterval, snapToOffsets }: Snapping) =>
  !!snapToInterval || !!snapToOffsets?.length;

/** The snap points on either side of an offset; both are the offset itself when it lies on one. */
export function snapPointsAround(offset: number, max: number, snapping: Snapping): [number, number] {
  const { snapToInterval: interval, snapToOffsets: points = [] } = snapping;
  if (interval)
    return [Math.floor(offset / interval) * interval, Math.min(max, Math.ceil(offset / interval) * interval)];
  return [
    points.findLast((point) => point <= offset) ?? 0,
    Math.min(max, points.find((point) => point >= offset) ?? max),
  ];
}

/** Where a list that is let go at this offset and velocity comes to rest. */
export function restingOffset(offset: number, velocity: number, max: number, snapping: Snapping): number {
  const carry = velocity * CARRY_MS[snapping.decelerationRate === 'fast' ? 'fast' : 'normal'];
  const free = clamp(offset + carry, 0, max);
  if (!snaps(snapping)) return free;

  const reached = snapping.disableIntervalMomentum ? offset : free;
  const [before, after] = snapPointsAround(reached, max, snapping);
  const nearest = reached - before < after - reached ? before : after;
  if (Math.abs(velocity) < FLICK_SPEED) return nearest;
  const [behind, ahead] = snapPointsAround(offset, max, snapping);
  return velocity > 0 ? Math.max(nearest, ahead) : Math.min(nearest, behind);
}
