import { backendNow } from '@/lib/backendTime';
import { compareText } from '@/lib/collections';
import { twoDigits } from '@/lib/dateText';
import { isoWeekday, wallClock } from '@/lib/zonedTime';
import type { MenuSchedule } from './menuSnapshot';

function twelveHourTime(time: string): string {
  const [hour = 0, minute = 0] = time.split(':').map(Number);
  return `${hour % 12 || 12}:${twoDigits(minute)}${hour < 12 ? 'AM' : 'PM'}`;
}

/** When a menu is served today, by the restaurant's calendar. Schedules never hide or choose a menu. */
export function menuScheduleLabel(
  schedules: readonly MenuSchedule[],
  timeZone: string | undefined,
  now: Date | number = backendNow(),
): string {
  if (schedules.length === 0) return 'All day';
  const today = isoWeekday(wallClock(now, timeZone).date);
  const ranges = schedules
    .filter((schedule) => schedule.day_of_week === today)
    .sort((a, b) => compareText(a.start_time, b.start_time))
    .map((schedule) => `${twelveHourTime(schedule.start_time)} – ${twelveHourTime(schedule.end_time)}`);
  return [...new Set(ranges)].join(' · ') || 'Not scheduled today';
}
