/*
 * Condenses the bookings of a timeline slot into what is drawn for it: totals and flags, a count
 * per status, and a column of dashes for the share of tables taken. The functions share no state
 * and work only from their arguments.
 */
import { clamp } from '@/lib/clamp';
import { groupBy, sumBy } from '@/lib/collections';
import { activeBooking, type Booking, isVip } from '../booking';
import { occasionLabel } from '../bookingLabels';
import { type Moment, minutes } from '../reservationTime';
import { slotStart } from './timelineBookingSlot';
import { TIMELINE_SLOT_GAP } from './timelineMetrics';

/**
 * Only active bookings count, except for `occasion`, which looks at all of them.
 */
export function slotFigures(bookings: readonly Booking[]) {
  const active = bookings.filter(activeBooking);
  return {
    count: active.length,
    covers: sumBy(active, ({ party_size }) => party_size),
    unassigned: active.some(({ table_id }) => !table_id),
    vip: active.some(isVip),
    occasion: bookings.some(occasionLabel),
  };
}

const STATUSES = [
  { key: 'seated', label: 'Seated', color: '#0580F7' },
  { key: 'walkIns', label: 'Walk ins', color: '#8D64DD' },
  { key: 'expected', label: 'Expected', color: '#638AAB' },
  { key: 'unassigned', label: 'Unassigned', color: '#CD7C40' },
  { key: 'noShow', label: 'No show', color: '#E8122D' },
] as const;

export type SlotStatusCount = (typeof STATUSES)[number] & { count: number };

/**
 * The order of the tests decides: a no-show is caught before the check for active bookings, and a
 * walk-in without a table is unassigned, even when seated. A seated booking whose change was
 * refused counts as expected.
 */
function statusKey(booking: Booking): SlotStatusCount['key'] | null {
  if (booking.status === 'no-show') return 'noShow';
  if (!activeBooking(booking)) return null;
  if (booking.status === 'pending' || !booking.table_id) return 'unassigned';
  if (booking.source === 'walk-in') return 'walkIns';
  return booking.status === 'seated' && booking.sync_state !== 'blocked' ? 'seated' : 'expected';
}

/** Of the bookings that start in the same half hour as `at`. */
export function slotStatusCounts(bookings: readonly Booking[], at: Moment): SlotStatusCount[] {
  const slot = slotStart(minutes(at.time));
  const starting = bookings.filter(({ date, time }) => date === at.date && slotStart(minutes(time)) === slot);
  // Bookings without a key are grouped under null, which no status looks up, so they drop out. The
  // result keeps the order of `STATUSES`, zero counts included.
  const byStatus = groupBy(starting, statusKey);
  return STATUSES.map((status) => ({ ...status, count: byStatus.get(status.key)?.length ?? 0 }));
}

const NEARLY_FULL = 0.8;
export const DASH_HEIGHT = 3;

/** The column of dashes beside a slot of this height: blue, or red once the tables are nearly all taken. */
export function occupancyColumn(occupiedTables: number, totalTables: number, slotHeight: number) {
  // Without tables the ratio is 0, which avoids a division by zero.
  const ratio = totalTables > 0 ? clamp(occupiedTables / totalTables, 0, 1) : 0;
  const height = Math.max(0, slotHeight - TIMELINE_SLOT_GAP);
  // Dashes and the gaps between them are equally high, and the last dash needs no gap: n dashes
  // take 6n - 3. A height of 55 has room for floor(58 / 6) = 9.
  const room = Math.max(1, Math.floor((height + DASH_HEIGHT) / (2 * DASH_HEIGHT)));
  // Blue deepens from 0.2 towards 1 as the ratio nears 0.8; red starts again at 0.4 and reaches 1
  // when every table is taken. At 7 of 10 tables, blue has 0.2 + 0.8 × 0.7 / 0.8 = 0.9.
  const look =
    ratio >= NEARLY_FULL
      ? { color: '#FF1744', opacity: 0.4 + (0.6 * (ratio - NEARLY_FULL)) / (1 - NEARLY_FULL) }
      : { color: '#0866FF', opacity: 0.2 + (0.8 * ratio) / NEARLY_FULL };
  // Rounded up, so that a single taken table still shows a dash.
  return { height, dashes: Math.ceil(ratio * room), ...look };
}
