/*
 * Words a booking's day, stay, table, occasion and age for display. Days and stays come from the
 * stored calendar strings, whereas an age is the distance between two instants.
 */
import { formatInstant } from '@/lib/zonedTime';
import type { Booking } from './booking';
import { clock, minutes, withoutSeconds } from './reservationTime';

/**
 * Noon UTC, formatted in UTC, keeps the date the same whatever time zone the device is in.
 */
const formatDay = (date: string, options: Intl.DateTimeFormatOptions, locale: string) =>
  formatInstant(`${date}T12:00:00Z`, { ...options, day: 'numeric', timeZone: 'UTC' }, locale);

/** "Fri, Jun 12" */
export const shortDayLabel = (date: string) => formatDay(date, { weekday: 'short', month: 'short' }, 'en-US');

const deviceLocale = new Intl.DateTimeFormat().resolvedOptions().locale;

/** "Friday 12 June", as the device writes it. */
export const longDayLabel = (date: string) =>
  formatDay(date, { weekday: 'long', month: 'long' }, deviceLocale);

/** "19:00–20:30" */
export const stayLabel = ({ time, duration_minutes }: Pick<Booking, 'time' | 'duration_minutes'>) =>
  `${withoutSeconds(time)}–${clock(minutes(time) + duration_minutes)}`;

/** "T 12" for the table named T12. */
export const spacedTableName = (name: string) => name.replace(/([a-z])(?=\d)/gi, '$1 ');

/** Empty when the booking marks no occasion. */
export const occasionLabel = ({ occasion_type, occasion }: Booking) =>
  [occasion_type, occasion].filter((part) => part.trim()).join(' · ');

export function bookingAge(createdAt: string, now: number): string {
  // A creation time ahead of this clock counts as 0 minutes. An unreadable one stays NaN through
  // `Math.max` and is caught below.
  const age = Math.max(0, Math.floor((now - Date.parse(createdAt)) / 60_000));
  if (Number.isNaN(age)) return '';
  if (age < 60) return `${age} mins ago`;
  // Rounds down: 150 minutes read as 2 hours, 2000 as 1 day.
  return age < 1440 ? `${Math.floor(age / 60)} hours ago` : `${Math.floor(age / 1440)} days ago`;
}
