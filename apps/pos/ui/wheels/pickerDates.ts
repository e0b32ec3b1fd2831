import { twoDigits } from '@/lib/dateText';

// Dates here are in the device's own time zone: they are what the wheels show.

export const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
];
const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];
const YEARS_EACH_WAY = 5;

const numbers = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, step) => String(from + step));
const daysInMonth = (year: number, month: number) => new Date(year, month + 1, 0).getDate();

export const HOURS = numbers(0, 23).map(twoDigits);
export const MINUTES = numbers(0, 59).map(twoDigits);

export const daysOf = (date: Date) => numbers(1, daysInMonth(date.getFullYear(), date.getMonth()));

/** Five years either side of now, stretched to reach the date. */
export function yearsAround(date: Date, now = new Date()): string[] {
  const year = date.getFullYear();
  const thisYear = now.getFullYear();
  return numbers(Math.min(year, thisYear - YEARS_EACH_WAY), Math.max(year, thisYear + YEARS_EACH_WAY));
}

/** "Mon 5", for that day of the date's month. */
export function dayWithWeekday(date: Date, day: string): string {
  return `${WEEKDAYS[new Date(date.getFullYear(), date.getMonth(), Number(day)).getDay()]} ${day}`;
}

/** A day that the new month lacks becomes its last. The time of day stays, to the minute. */
export function withDate(date: Date, change: { year?: number; month?: number; day?: number }): Date {
  const { year = date.getFullYear(), month = date.getMonth(), day = date.getDate() } = change;
  return new Date(year, month, Math.min(day, daysInMonth(year, month)), date.getHours(), date.getMinutes());
}

export function withTime(date: Date, { hour = date.getHours(), minute = date.getMinutes() }): Date {
  const changed = new Date(date);
  changed.setHours(hour, minute, 0, 0);
  return changed;
}

/** A YYYY-MM-DD date for the wheels: at noon, where no clock change can move it to another day. */
export const dateOnWheels = (date: string) => new Date(`${date}T12:00:00`);
