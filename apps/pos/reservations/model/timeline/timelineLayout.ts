import { type TimelineItem, timelineKey } from './timelineItems';
import { BOOKING_ROW_HEIGHT, DAY_ROW_HEIGHT, EMPTY_SLOT_HEIGHT, TIMELINE_INTERVAL } from './timelineMetrics';

export interface TimelineItemLayout {
  length: number;
  offset: number;
  index: number;
}

export function itemLength(item: TimelineItem, isOpen: boolean): number {
  if (item.kind === 'day') return DAY_ROW_HEIGHT;
  if (!isOpen) return TIMELINE_INTERVAL;
  const count = item.bookings.length;
  return TIMELINE_INTERVAL + (count > 0 ? (BOOKING_ROW_HEIGHT + 1) * count - 1 : EMPTY_SLOT_HEIGHT);
}

/** Worked out beforehand, so that the list measures nothing. `opened` holds the keys of the open slots. */
export function timelineLayout(items: readonly TimelineItem[], opened: ReadonlySet<string>) {
  let end = 0;
  return items.map((item, index): TimelineItemLayout => {
    const length = itemLength(item, opened.has(timelineKey(item)));
    end += length;
    return { length, offset: end - length, index };
  });
}
