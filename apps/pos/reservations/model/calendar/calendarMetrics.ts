// Content is measured in points at zoom 1, from the first day's midnight and the top of the first row.

export const DAYS = 7;
export const CALENDAR_HOUR = 110;
export const CALENDAR_WIDTH = 24 * CALENDAR_HOUR;
export const WEEK_WIDTH = DAYS * CALENDAR_WIDTH;
/** One lane of bookings. */
export const CALENDAR_ROW = 85;

/** Around a card, and around the marker of a free cell. */
export const CELL_INSET = 5;
export const CARD_HEIGHT = CALENDAR_ROW - 2 * CELL_INSET;

/** The column of table names and the header of hours, which frame the viewport. */
export const LEFT = 185;
export const TOP = 45;

export function widthOfMinutes(minutes: number): number {
  'worklet';
  return (minutes / 60) * CALENDAR_HOUR;
}
