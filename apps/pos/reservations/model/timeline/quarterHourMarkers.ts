import { lastIndexWhere } from '@/lib/binarySearch';
import { type CursorPosition, positionAt } from '../reservationCursor';
import { clock, minutes } from '../reservationTime';
import type { TimelineItem } from './timelineItems';
import type { TimelineItemLayout } from './timelineLayout';

/** The cursor's position from this scroll offset on. */
export interface QuarterHourMarker {
  offset: number;
  position: CursorPosition;
}

const QUARTER = 15;
/** How far down a slot its quarter tick is drawn: half a pixel past the middle of a closed one. */
const QUARTER_TICK = 0.5075208955223881;

/** Two markers for a slot, and for a day's row one at the start of its service. */
export function quarterHourMarkers(
  items: readonly TimelineItem[],
  layouts: readonly TimelineItemLayout[],
  serviceStart = '12:00',
): QuarterHourMarker[] {
  const opening = clock(Math.floor(minutes(serviceStart) / QUARTER) * QUARTER);
  return layouts.flatMap(({ offset, length, index }) => {
    const item = items[index] as TimelineItem;
    const marker = (share: number, time: string) => ({
      offset: offset + length * share,
      position: positionAt({ date: item.date, time }),
    });
    if (item.kind === 'day') return marker(0, opening);
    return [marker(0, item.time), marker(QUARTER_TICK, clock(minutes(item.time) + QUARTER))];
  });
}

/** The last marker at or above the offset, or else the first. */
export function markerAt(markers: readonly QuarterHourMarker[], offset: number) {
  'worklet';
  return markers[lastIndexWhere(markers.length, (index) => (markers[index]?.offset ?? Infinity) <= offset)];
}
