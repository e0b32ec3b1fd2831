import { backendNow } from '@/lib/backendTime';
import { twoDigits } from '@/lib/dateText';

// Reservations count the restaurant's wall time as if it were UTC. Every day has 1440 minutes, clock changes
// included, so moments compare and subtract as plain numbers whatever zone the device is in.
import { epochDay, wallClock } from '@/lib/zonedTime';

export const MINUTES_PER_DAY = 1440;

export interface Moment {
  /** YYYY-MM-DD */
  date: string;
  /** HH:MM; anything after it is ignored. */
  time: string;
}

/** Days from `from` to `to`, both included. */
export interface DateWindow {
  from: string;
  to: string;
}

export const isInWindow = (date: string, { from, to }: DateWindow): boolean => date >= from && date <= to;

export const withoutSeconds = (time: string): string => time.slice(0, 5);

export const isClockTime = (time: string): boolean => /^([01]\d|2[0-3]):[0-5]\d$/.test(time);

/** The minute of the day. */
export const minutes = (time: string): number => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));

/** The HH:MM of any minute, wrapped into one day. */
export function clock(minute: number): string {
  'worklet';
  const ofDay = ((minute % 1440) + 1440) % 1440;
  return `${twoDigits(Math.floor(ofDay / 60))}:${twoDigits(ofDay % 60)}`;
}

export const startMinute = ({ date, time }: Moment): number =>
  epochDay(date) * MINUTES_PER_DAY + minutes(time);

export function restaurantNow(timeZone: string, now: Date | number = backendNow()): Moment {
  const { date, time } = wallClock(now, timeZone);
  return { date, time };
}

/** The restaurant's date, and the time on the scale of `startMinute`, with the seconds as a fraction. */
export function restaurantClock(now: number, timeZone: string): { date: string; minute: number } {
  const wall = wallClock(now, timeZone);
  return { date: wall.date, minute: startMinute(wall) + wall.second / 60 };
}

export type TimeFormat = '12h' | '24h';

/** "19:05", or "7:05 PM". */
export function timeLabel(time: string, format: TimeFormat): string {
  if (format === '24h') return withoutSeconds(time);
  const hour = Number(time.slice(0, 2));
  return `${hour % 12 || 12}:${time.slice(3, 5)} ${hour < 12 ? 'AM' : 'PM'}`;
}
