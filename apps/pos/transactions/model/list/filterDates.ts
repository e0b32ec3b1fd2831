import { deviceDateText } from '@/lib/dateText';

// Filters count days as the device's own calendar does, not the restaurant's.

/** YYYY-MM-DD texts, both days included. An empty one sets no bound. */
export interface DateRange {
  from: string;
  to: string;
}

export const NO_DATES: DateRange = { from: '', to: '' };

export const filterDateString = deviceDateText;

/** Local midnight of the day, or null when there is no such day. */
export function parseFilterDate(text: string): Date | null {
  const parts = /^(\d{4})-(\d{2})-(\d{2})$/.exec(text);
  if (!parts) return null;
  const date = new Date(Number(parts[1]), Number(parts[2]) - 1, Number(parts[3]));
  // The calendar carries 30 February over into March.
  return filterDateString(date) === text ? date : null;
}

/** By the calendar, since a day may have 23 or 25 hours. */
export const nextMidnight = (date: Date): Date =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + 1);

/** The instants at which a range begins and, exclusively, ends. */
export function boundsOf({ from, to }: DateRange): { from?: string; to?: string } {
  const lastDay = parseFilterDate(to);
  return {
    from: parseFilterDate(from)?.toISOString(),
    to: lastDay ? nextMidnight(lastDay).toISOString() : undefined,
  };
}

export const dateRangeText = ({ from, to }: DateRange): string => (from === to ? from : `${from} – ${to}`);
