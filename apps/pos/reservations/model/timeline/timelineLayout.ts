import { type Moment, startMinute } from '../reservationTime';
import { type TimelineItem, timelineKey } from './timelineItems';
import {
  BOOKING_ROW_HEIGHT,
  DAY_ROW_HEIGHT,
  EMPTY_SLOT_HEIGHT,
  SLOT_MINUTES,
  TIMELINE_INTERVAL,
} from './timelineMetrics';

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

/** A slot's time label, and the "NOW" marker, reach above its top. */
const ROOM_ABOVE_SLOT = 12;

/** Where to scroll to show a moment: its slot, or after the service the last one. Until then, the day's row. */
export function offsetShowing(
  moment: Moment,
  items: readonly TimelineItem[],
  layouts: readonly TimelineItemLayout[],
): number {
  const minute = startMinute(moment);
  const dayIndex = items.findIndex(({ kind, date }) => kind === 'day' && date === moment.date);
  let slotIndex = -1;
  items.forEach((item, index) => {
    if (item.kind !== 'hour' || startMinute(item) > minute) return;
    if (minute < startMinute(item) + SLOT_MINUTES || (dayIndex >= 0 && index > dayIndex)) slotIndex = index;
  });
  const slot = layouts[slotIndex];
  if (slot && items[slotIndex - 1]?.kind === 'hour') return slot.offset - ROOM_ABOVE_SLOT;
  return layouts[dayIndex]?.offset ?? 0;
}
