import { compareText } from '@/lib/collections';
import type { Span } from '@/lib/spans';
import type { Booking } from '../booking';
import { DEFAULT_STAY_MINUTES, type Placement } from '../bookingDraft';
import { buffersOf, type ReservationExperience, takesParty, usesRoom } from '../experience';
import type { AvailableTable } from '../reservationTable';
import { clock, type Moment, minutes, startMinute } from '../reservationTime';
import { busySpan, holdersByTable, overlaps, spanOf } from './busySpans';

export const SHORTEST_STAY_MINUTES = 15;

export interface WalkInTableOption extends AvailableTable {
  /** The minutes that the table stays free, up to the stay that was asked for. */
  duration: number;
}

export interface TableOccupation {
  table_id: string | null;
  joined_table_ids: string[];
  reservation_id: string | null;
}

const tablesOf = ({ table_id, joined_table_ids }: TableOccupation) => [table_id, ...joined_table_ids];

/**
 * When the tables with an open session are taken. Its party stays as booked, or for the usual time if it has no booking.
 * The tables may also have been joined ahead, for whoever is booked at one of them.
 */
export function timesOfSessions(
  sessions: readonly TableOccupation[],
  bookings: readonly Booking[],
  now: Moment,
): Map<string | null, Span[]> {
  const holders = holdersByTable(bookings);
  const usualStay = busySpan({ ...now, duration_minutes: DEFAULT_STAY_MINUTES }, buffersOf());
  return new Map(
    sessions.flatMap((session) => {
      const booked = tablesOf(session).flatMap((id) => holders.get(id) ?? []);
      const party = booked.find(({ id }) => id === session.reservation_id);
      const spans = party ? [spanOf(party)] : [usualStay, ...booked.map(spanOf)];
      return tablesOf(session).map((id) => [id, spans] as const);
    }),
  );
}

/** Which tables can take the party at the draft's time, and for how long. */
export function nowTableOptions(
  tables: readonly AvailableTable[],
  bookings: readonly Booking[],
  sessions: readonly TableOccupation[],
  draft: Placement,
  experience?: ReservationExperience,
  excludeId?: string | null,
): WalkInTableOption[] {
  const now = startMinute(draft);
  const buffers = buffersOf(experience);
  const shortestStay = busySpan({ ...draft, duration_minutes: SHORTEST_STAY_MINUTES }, buffers);
  const holders = holdersByTable(bookings, excludeId);
  const occupied = new Set(
    sessions.filter(({ reservation_id }) => !excludeId || reservation_id !== excludeId).flatMap(tablesOf),
  );
  const fitsExperience = ({ room_id }: AvailableTable) =>
    !experience ||
    (experience.active && takesParty(experience, draft.party_size) && usesRoom(experience, room_id));

  return tables.map((table) => {
    const spans = (holders.get(table.id) ?? []).map(spanOf);
    const gaps = spans
      .filter(({ start }) => start > now)
      .map(({ start }) => start - buffers.buffer_after - now);
    const duration = Math.floor(Math.min(draft.duration_minutes, ...gaps));
    const isTaken = occupied.has(table.id) || spans.some((span) => overlaps(span, shortestStay));
    const available =
      table.available && fitsExperience(table) && !isTaken && duration >= SHORTEST_STAY_MINUTES;
    return { ...table, duration, available };
  });
}

/** The longest stay, at the smallest table. */
export function bestNowTable(options: readonly WalkInTableOption[]): WalkInTableOption | undefined {
  return options
    .filter(({ available, duration }) => available && duration >= SHORTEST_STAY_MINUTES)
    .sort((a, b) => b.duration - a.duration || a.capacity - b.capacity || compareText(a.id, b.id))[0];
}

/** That one table's option, if it is free for the whole stay. */
export function wholeStayAt(
  options: readonly WalkInTableOption[],
  tableId: string | null | undefined,
  stay: number,
): WalkInTableOption | undefined {
  return options.find(({ id, available, duration }) => id === tableId && available && duration >= stay);
}

export const shortSeatingLabel = (time: string, stay: number): string =>
  `Short seating until ${clock(minutes(time) + stay)} (${stay} mins)`;
