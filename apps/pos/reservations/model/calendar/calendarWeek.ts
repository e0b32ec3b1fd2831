/*
 * Prepares what a week of the calendar draws for one experience: the table rows with their
 * bookings, and the stretches when the service is closed. Both are measured in points at zoom 1
 * from the first day's midnight, so they line up when laid over each other.
 */
import { groupBy, sumBy } from '@/lib/collections';
import type { Booking } from '../booking';
import { closedIntervalsForExperience, isListedWith, type ReservationExperience } from '../experience';
import type { ReservationTable } from '../reservationTable';
import { MINUTES_PER_DAY } from '../reservationTime';
import { calendarLayout } from './calendarLayout';
import { DAYS, widthOfMinutes } from './calendarMetrics';

export interface WeekSources {
  rows: readonly Booking[];
  tables: readonly ReservationTable[];
  rooms: readonly { id: string; name: string }[];
  /** The first of the days shown. */
  date: string;
  /** Empty for every room. */
  roomFilter: string;
  experienceFilter: string;
  experiences: readonly ReservationExperience[];
}

/** The rows of one experience's week. */
export function calendarWeek({ rows, tables, rooms, date, roomFilter, ...sources }: WeekSources) {
  // A booking without a room passes every room filter.
  const isShown = (roomId: string | null) => !roomFilter || !roomId || roomId === roomFilter;
  const tablesIn = groupBy(tables, (table) => table.room_id);
  // Follows the order of `rooms`, which the layout keeps. A table whose room is not listed gets no
  // row.
  const shownTables = rooms
    .filter(({ id }) => isShown(id))
    .flatMap(({ id, name }) => (tablesIn.get(id) ?? []).map((table) => ({ ...table, room_name: name })));
  const belongs = isListedWith(sources.experienceFilter, sources.experiences);
  const bookings = rows.filter((row) => belongs(row) && isShown(row.room_id));
  // All `tables` are passed as known, so bookings at a table hidden by the filter are left out and
  // not shown as unassigned.
  const layoutRows = calendarLayout(bookings, shownTables, date, tables, DAYS);
  return { layoutRows, contentHeight: sumBy(layoutRows, (row) => row.height) };
}

export interface ClosedStretch {
  left: number;
  width: number;
}

export function closedStretches(experience?: ReservationExperience): ClosedStretch[] {
  const daily = closedIntervalsForExperience(experience);
  // A closure from 02:00 to 18:00 on the second day starts at minute 1560, so its left is 2860 and
  // its width 1760.
  return Array.from({ length: DAYS }, (_, day) =>
    daily.map(({ start, end }) => ({
      left: widthOfMinutes(day * MINUTES_PER_DAY + start),
      width: widthOfMinutes(end - start),
    })),
  ).flat();
}
