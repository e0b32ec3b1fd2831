/*
 * Builds the flat list of rows that the timeline draws, from the bookings, the tables and the
 * hours of the service. Each listed booking is placed under a day and a slot time, and those
 * places are merged with the times of the service. Separately, the active bookings are spread over
 * every slot start they cover, and each slot reads its guests and occupied tables from there. So a
 * booking is listed once but counted in several slots.
 */
import { groupBy, sumBy } from '@/lib/collections';
import { addDays } from '@/lib/zonedTime';
import { activeBooking, type Booking } from '../booking';
import type { ReservationExperience } from '../experience';
import type { ReservationTable } from '../reservationTable';
import { clock, MINUTES_PER_DAY, minutes, startMinute } from '../reservationTime';
import { serviceMinutes, slotStart, timelineBookingSlot } from './timelineBookingSlot';
import { SLOT_MINUTES } from './timelineMetrics';

export interface TimelineSlot {
  kind: 'hour';
  /** The calendar's: the next day for the slots after midnight. */
  date: string;
  time: string;
  /** Present at the slot's start, wherever they are listed. */
  guests: number;
  /**
   * Counted from `capacityRows`, while the guests come from `rows`, so the two can cover different
   * bookings.
   */
  occupiedTables: number;
  totalTables: number;
  bookings: readonly Booking[];
}

export type TimelineItem = { kind: 'day'; date: string } | TimelineSlot;

export interface TimelineSources {
  /** The bookings to list. */
  rows: readonly Booking[];
  /** The bookings and tables that count towards occupancy. */
  capacityRows: readonly Booking[];
  capacityTables: readonly ReservationTable[];
  /** The first day; empty until it is known. */
  date: string;
  experience?: ReservationExperience;
}

const DAYS_ALWAYS_LISTED = 15;
const NO_BOOKINGS: readonly Booking[] = [];

/**
 * The kind keeps a day's row apart from the slots of the same date. The layout looks up open slots
 * by this key.
 */
export const timelineKey = (item: TimelineItem): string =>
  item.kind + item.date + (item.kind === 'hour' ? item.time : '');

/** The active bookings present at each slot's start, by that minute. */
function presence(bookings: readonly Booking[]): Map<number, Booking[]> {
  const present = new Map<number, Booking[]>();
  for (const booking of bookings.filter(activeBooking)) {
    const start = startMinute(booking);
    // Rounds up to the first slot that starts no earlier than the booking. One from 19:10 for 90
    // minutes counts at 19:30, 20:00 and 20:30, and its end at 20:40 is exclusive.
    const firstSlot = slotStart(start + SLOT_MINUTES - 1);
    for (let minute = firstSlot; minute < start + booking.duration_minutes; minute += SLOT_MINUTES) {
      const others = present.get(minute);
      if (others) others.push(booking);
      else present.set(minute, [booking]);
    }
  }
  return present;
}

function serviceSlotTimes(experience?: ReservationExperience): string[] {
  const { opens, closes } = serviceMinutes(experience);
  // A service that closes at 02:00 after opening at 18:00 ends at minute 1560, so the loop runs on
  // past midnight. Equal times give no slots.
  const end = closes < opens ? closes + MINUTES_PER_DAY : closes;
  const times: string[] = [];
  if (end === opens) return times;
  for (let minute = slotStart(opens); minute < end; minute += SLOT_MINUTES) times.push(clock(minute));
  return times;
}

/** A row for each day, and under it one for each half hour that is in the service or holds a booking. */
export function timelineItems(sources: TimelineSources): TimelineItem[] {
  const { rows, capacityRows, capacityTables, date, experience } = sources;
  const { opens, closes } = serviceMinutes(experience);
  const firstSlot = slotStart(opens);
  // Sorts a night's slots in the order of the service: with an opening at 18:00, 18:30 gives 30
  // and 00:30 gives 390. The added day keeps the remainder from being negative.
  const sinceOpening = (time: string) => (minutes(time) - firstSlot + MINUTES_PER_DAY) % MINUTES_PER_DAY;
  const serviceTimes = serviceSlotTimes(experience);

  // The type admits null so that `table_id` can be looked up as it is. A booking without a table
  // is not in the set and occupies nothing.
  const tableIds = new Set<string | null>(capacityTables.map(({ id }) => id));
  const dining = presence(rows);
  const occupying = presence(capacityRows.filter(({ table_id }) => tableIds.has(table_id)));

  function slotOf(day: string, time: string, listed?: { row: Booking }[]): TimelineSlot {
    // In a service from 18:00 to 02:00, the 00:30 slot stays listed under its evening but carries
    // the next day's date, which the lookup by minute needs.
    const slotDate = closes < opens && minutes(time) < firstSlot ? addDays(day, 1) : day;
    const start = startMinute({ date: slotDate, time });
    return {
      kind: 'hour',
      date: slotDate,
      time,
      guests: sumBy(dining.get(start) ?? [], ({ party_size }) => party_size),
      occupiedTables: new Set(occupying.get(start)?.map(({ table_id }) => table_id)).size,
      totalTables: tableIds.size,
      bookings:
        listed?.map(({ row }) => row).sort((a, b) => minutes(a.time) - minutes(b.time)) ?? NO_BOOKINGS,
    };
  }

  const byDay = groupBy(
    rows.map((row) => ({ row, ...timelineBookingSlot(row, experience) })),
    ({ day }) => day,
  );
  const daysAhead = date ? Array.from({ length: DAYS_ALWAYS_LISTED }, (_, days) => addDays(date, days)) : [];
  // Days outside the fixed run still appear when they hold a booking. ISO dates sort correctly as
  // text.
  return [...new Set([...byDay.keys(), ...daysAhead])].sort().flatMap((day): TimelineItem[] => {
    const bySlot = groupBy(byDay.get(day) ?? [], (place) => place.time);
    const times = [...new Set([...serviceTimes, ...bySlot.keys()])];
    times.sort((a, b) => sinceOpening(a) - sinceOpening(b));
    return [{ kind: 'day', date: day }, ...times.map((time) => slotOf(day, time, bySlot.get(time)))];
  });
}
