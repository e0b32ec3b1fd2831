import { objects, text } from '@/lib/looseValues';
import { addDays, isoWeekday, wallClock } from '@/lib/zonedTime';

/** The last orders are cooked and served after the business day has ended. */
export const LAST_ORDERS_MS = 3 * 3_600_000;

/** An opening period that runs past midnight: the weekday it starts on, and the minute of the next day it ends at. */
type LatePeriod = { weekday: number; endMinute: number };

function minuteOfDay(time: unknown): number {
  const [, hours, minutes] = /^([01]\d|2[0-3]):([0-5]\d)(?::\d\d)?$/.exec(text(time)) ?? [];
  return Number(hours) * 60 + Number(minutes);
}

/** The periods that matter here. A malformed time is not a number, so its entry is never late. */
function kitchenHours(openingHours: unknown): LatePeriod[] {
  return objects(openingHours).flatMap((entry) => {
    const endMinute = minuteOfDay(entry.end_time ?? entry.endTime);
    const isLate = endMinute < minuteOfDay(entry.start_time ?? entry.startTime);
    return isLate ? [{ weekday: Number(entry.day_of_week ?? entry.dayOfWeek), endMinute }] : [];
  });
}

function operatingDay(instant: number, periods: LatePeriod[], timeZone: string | undefined): string {
  const clock = wallClock(instant, timeZone);
  const running = periods.filter(({ endMinute }) => clock.minuteOfDay < endMinute);
  if (running.length === 0) return clock.date;
  const dayBefore = addDays(clock.date, -1);
  return running.some(({ weekday }) => weekday === isoWeekday(dayBefore)) ? dayBefore : clock.date;
}

/**
 * A test of whether a time falls on the current business day or a later one. Under Friday's hours of 18:00 to 02:00,
 * an order of 01:30 on Saturday is Friday's.
 */
export function kitchenDayFilter(openingHours: unknown, timeZone: string | undefined, now: number) {
  const periods = kitchenHours(openingHours);
  const today = operatingDay(now, periods, timeZone);
  // Every ticket is tested at every change of the feed, and reading a wall clock is slow.
  const verdicts = new Map<string, boolean>();

  return (time: string): boolean => {
    const known = verdicts.get(time);
    if (known !== undefined) return known;
    const instant = Date.parse(time);
    const verdict = Number.isFinite(instant) && operatingDay(instant, periods, timeZone) >= today;
    verdicts.set(time, verdict);
    return verdict;
  };
}
