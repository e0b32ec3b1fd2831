/*
 * Turns a flat list of bookings into calendar rows, each with its cards positioned in points at
 * zoom 1. `calendarLayout` converts bookings to stays in minutes, drops those outside the days
 * shown and groups the rest by table. `placeInLanes` then stacks the overlapping stays of one
 * table, and the resulting heights push the following rows down. Cards are placed relative to
 * their row, so only `top` depends on the rows above.
 */
import { seatCount } from '@/floor/model/floorRecords';
import { compareNatural, compareText, groupBy } from '@/lib/collections';
import { epochDay } from '@/lib/zonedTime';
import { activeBooking, type Booking } from '../booking';
import type { ReservationTable } from '../reservationTable';
import { MINUTES_PER_DAY, type Moment, startMinute } from '../reservationTime';
import { CALENDAR_ROW, CELL_INSET, widthOfMinutes } from './calendarMetrics';

/**
 * Leaves room between stays that touch: one from minute 0 to 60 is 110 - 11 = 99 wide and spans 5
 * to 104, and the next card begins at 115.
 */
const CARD_GAP = 11;
const MIN_CARD_WIDTH = 8;

export const UNASSIGNED = 'unassigned';

export interface CalendarTable {
  id: string;
  name: string;
  roomId: string;
  detail: string;
}

/** In minutes since the first day's midnight. */
interface Stay {
  row: Booking;
  start: number;
  end: number;
}

/** Its stay is clipped to the days shown. */
export interface PlacedBooking extends Stay {
  lane: number;
  left: number;
  width: number;
}

export interface CalendarRow {
  table: CalendarTable;
  placed: PlacedBooking[];
  top: number;
  height: number;
}

const NO_TABLE: CalendarTable = {
  id: UNASSIGNED,
  name: 'Unassigned',
  roomId: '',
  detail: 'No table assigned',
};

const calendarStart = (booking: Moment, firstDate: string): number =>
  startMinute(booking) - epochDay(firstDate) * MINUTES_PER_DAY;

/** From the top of its row. */
export const cardTop = ({ lane }: PlacedBooking): number => lane * CALENDAR_ROW + CELL_INSET;

function headingOf(table: ReservationTable): CalendarTable {
  const detail = [table.room_name, `${seatCount(table)} seats`].filter(Boolean).join(' · ');
  return { id: table.id, name: table.name, roomId: table.room_id, detail };
}

/** Rooms keep the order in which they first appear. */
function inRowOrder(tables: readonly ReservationTable[]): ReservationTable[] {
  const rooms = groupBy(tables, (table) => table.room_id);
  return [...rooms.values()].flatMap((room) => room.sort((a, b) => compareNatural(a.name, b.name)));
}

/** Each stay takes the first lane that is free when it starts. */
function placeInLanes(stays: Stay[], lastMinute: number) {
  const laneEnds: number[] = [];
  // Lanes are handed out in order of start, or the first-fit below would open more lanes than
  // needed. The id breaks ties, so the order of the input does not move cards between lanes.
  stays.sort((a, b) => a.start - b.start || compareText(a.row.id, b.row.id));
  const placed = stays.map((stay): PlacedBooking => {
    const start = Math.max(0, stay.start);
    const end = Math.min(lastMinute, stay.end);
    // A lane that ends exactly at the start is free. Stays of 0–120, 60–180 and 120–240 take lanes
    // 0, 1 and 0, so the row is 170 high.
    const free = laneEnds.findIndex((laneEnd) => laneEnd <= start);
    const lane = free < 0 ? laneEnds.length : free;
    laneEnds[lane] = end;
    // A 5-minute stay would come to 9.2 - 11, below zero, so the minimum keeps it visible.
    const width = Math.max(MIN_CARD_WIDTH, widthOfMinutes(end - start) - CARD_GAP);
    return { row: stay.row, start, end, lane, left: widthOfMinutes(start) + CELL_INSET, width };
  });
  return { placed, height: Math.max(1, laneEnds.length) * CALENDAR_ROW };
}

/** A booking at a table that is gone counts as unassigned; one at a table that is only hidden has no row. */
export function calendarLayout(
  bookings: readonly Booking[],
  tables: readonly ReservationTable[],
  firstDate: string,
  knownTables = tables,
  days = 1,
): CalendarRow[] {
  const lastMinute = days * MINUTES_PER_DAY;
  const known = new Set(knownTables.map(({ id }) => id));
  const stays = bookings
    .filter((row) => activeBooking(row) || row.status === 'completed')
    .map((row): Stay => {
      // Negative for a stay that began before the first day: 23:00 the evening before for 120
      // minutes runs from -60 to 60, and is later clipped to 0–60.
      const start = calendarStart(row, firstDate);
      return { row, start, end: start + row.duration_minutes };
    })
    .filter(({ start, end }) => start < lastMinute && end > 0);
  // A known table that is not among `tables` still gets a group under its own id, but no row asks
  // for it, so its stays are not drawn.
  const staysAt = groupBy(stays, ({ row: { table_id: id } }) => (id && known.has(id) ? id : UNASSIGNED));

  let top = 0;
  return [NO_TABLE, ...inRowOrder(tables).map(headingOf)].map((table) => {
    const row = { table, top, ...placeInLanes(staysAt.get(table.id) ?? [], lastMinute) };
    top += row.height;
    return row;
  });
}
