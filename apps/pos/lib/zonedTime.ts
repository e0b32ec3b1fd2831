import { createBoundedCache } from './boundedCache';
import { canonicalLocale } from './currencyFormatting';

type Instant = Date | number | string;
type Zone = string | null | undefined;

const cachedFormatter = createBoundedCache<Intl.DateTimeFormat>(64);

/** A cached formatter. A bad locale falls back to the default one, an unknown time zone to UTC. */
export function dateFormatter(
  options: Intl.DateTimeFormatOptions,
  locale?: string | null,
): Intl.DateTimeFormat {
  const tag = canonicalLocale(locale);
  return cachedFormatter(`${tag} ${JSON.stringify(options)}`, () => {
    try {
      return new Intl.DateTimeFormat(tag, options);
    } catch {
      return new Intl.DateTimeFormat(tag, { ...options, timeZone: 'UTC' });
    }
  });
}

/** Date or time text with plain blanks, which every printer and font has. Empty for an invalid instant. */
export function formatInstant(instant: Instant, options: Intl.DateTimeFormatOptions, locale?: string | null) {
  const date = new Date(instant);
  if (Number.isNaN(date.getTime())) return '';
  return dateFormatter(options, locale)
    .format(date)
    .replace(/[\u202f\u00a0]/g, ' ');
}

export interface WallClock {
  /** YYYY-MM-DD */
  date: string;
  /** HH:MM */
  time: string;
  minuteOfDay: number;
  second: number;
}

const MINUTE_MS = 60_000;

const clockOfMinute = createBoundedCache<Omit<WallClock, 'second'>>(512);

function readClock(instant: Date, timeZone: string): Omit<WallClock, 'second'> {
  const formatter = dateFormatter({
    timeZone,
    hourCycle: 'h23',
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
  });
  const parts = formatter.formatToParts(instant);
  const part = (type: Intl.DateTimeFormatPartTypes) =>
    parts.find((each) => each.type === type)?.value ?? '00';
  return {
    date: `${part('year')}-${part('month')}-${part('day')}`,
    time: `${part('hour')}:${part('minute')}`,
    minuteOfDay: Number(part('hour')) * 60 + Number(part('minute')),
  };
}

/**
 * What the calendar and the clock on the restaurant's wall show at an instant. Every tap on a dish asks for it, and
 * a tablet formats slowly, so each minute is read once: zones differ by whole minutes.
 */
export function wallClock(instant: Instant, timeZone: Zone): WallClock {
  const date = new Date(instant);
  const zone = timeZone || 'UTC';
  const minute = Math.floor(date.getTime() / MINUTE_MS);
  return { ...clockOfMinute(`${minute} ${zone}`, () => readClock(date, zone)), second: date.getUTCSeconds() };
}

const DAY_MS = 86_400_000;

/** Days since 1970-01-01 of a YYYY-MM-DD date. */
export const epochDay = (date: string): number => Date.parse(`${date}T00:00:00Z`) / DAY_MS;

export const dateOfEpochDay = (day: number): string => new Date(day * DAY_MS).toISOString().slice(0, 10);

export const addDays = (date: string, days: number): string => dateOfEpochDay(epochDay(date) + days);

/** The weekday of a YYYY-MM-DD date, from 1 (Monday) to 7 (Sunday). */
export const isoWeekday = (date: string): number => new Date(`${date}T00:00:00Z`).getUTCDay() || 7;
