import type { Point } from '@/lib/geometry';
import { verticalZoomOf } from './calendarCamera';
import { type CalendarRow, cardTop, UNASSIGNED } from './calendarLayout';
import { CALENDAR_HOUR, CARD_HEIGHT, CELL_INSET, LEFT, TOP, WEEK_WIDTH } from './calendarMetrics';

/** A row's geometry without its records, light enough to be copied to the UI thread. */
export interface HitRow {
  id: string;
  roomId: string;
  top: number;
  height: number;
  bookings: { id: string; top: number; left: number; width: number; start: number; end: number }[];
}

/** A height of 0 hides it. */
export interface Cell {
  left: number;
  top: number;
  height: number;
}

export const NO_CELL: Cell = { left: 0, top: 0, height: 0 };

export function calendarHits(rows: readonly CalendarRow[]): HitRow[] {
  return rows.map(({ table, top, height, placed }) => ({
    id: table.id,
    roomId: table.roomId,
    top,
    height,
    bookings: placed.map((card) => {
      const { row, left, width, start, end } = card;
      return { id: row.id, top: cardTop(card), left, width, start, end };
    }),
  }));
}

/** Null when the hour cannot be booked. Hours count from the first day's midnight. */
export function freeCell(row: HitRow, hour: number): Cell | null {
  'worklet';
  const isOccupied = row.bookings.some(({ start, end }) => start < (hour + 1) * 60 && end > hour * 60);
  if (row.id === UNASSIGNED || isOccupied) return null;
  return {
    left: hour * CALENDAR_HOUR + CELL_INSET,
    top: row.top + CELL_INSET,
    height: row.height - 2 * CELL_INSET,
  };
}

/** What lies under a point of the calendar's view; null outside the rows. */
export function hitAt(hits: readonly HitRow[], point: Point, camera: Point & { zoom: number }) {
  'worklet';
  const x = (point.x - LEFT - camera.x) / camera.zoom;
  const y = (point.y - TOP - camera.y) / verticalZoomOf(camera.zoom);
  if (point.x < LEFT || point.y < TOP || x >= WEEK_WIDTH) return null;
  const row = hits.find(({ top, height }) => y >= top && y < top + height);
  if (!row) return null;
  const down = y - row.top;
  const card = row.bookings.find(
    ({ left, width, top }) => x >= left && x <= left + width && down >= top && down <= top + CARD_HEIGHT,
  );
  const hour = Math.floor(x / CALENDAR_HOUR);
  return { row, hour, bookingId: card?.id, cell: freeCell(row, hour) };
}
