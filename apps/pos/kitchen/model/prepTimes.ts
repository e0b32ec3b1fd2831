import { twoDigits } from '@/lib/dateText';
import { formatInstant, wallClock } from '@/lib/zonedTime';
import type { KitchenOrder } from './kitchenOrders';

/** The scheduled time, else the time placed plus the slowest item's prep time. In milliseconds. */
export function prepDeadline(order: KitchenOrder): number | null {
  const scheduled = Date.parse(order.scheduledFor);
  if (Number.isFinite(scheduled)) return scheduled;
  const prepTimes = order.items.flatMap((item) => item.prepTimeMinutes ?? []);
  if (prepTimes.length === 0) return null;
  const deadline = new Date(Date.parse(order.placedAt) + Math.max(...prepTimes) * 60_000).getTime();
  return Number.isFinite(deadline) ? deadline : null;
}

/** "0:59", "1:02:05"; a passed deadline reads "0:00". */
export function prepCountdown(deadline: number, now: number): string {
  const left = Number.isFinite(deadline - now) ? Math.max(0, Math.ceil((deadline - now) / 1000)) : 0;
  const minutes = Math.floor(left / 60);
  const lead = minutes >= 60 ? `${Math.floor(minutes / 60)}:${twoDigits(minutes % 60)}` : minutes;
  return `${lead}:${twoDigits(left % 60)}`;
}

/** "Prep by 3:05 PM", with the date when the reference time fell on an earlier day, or the deadline is on a later one. */
export function prepByLabel(
  deadline: number,
  now: number,
  timeZone: string,
  reference = deadline,
  prefix = 'Prep by',
): string {
  const time = formatInstant(
    deadline,
    { timeZone, hour: 'numeric', minute: '2-digit', hour12: true },
    'en-US',
  );
  const dayOf = (instant: number) => wallClock(instant, timeZone).date;
  const isFromEarlier = Number.isFinite(reference) && dayOf(reference) < dayOf(now);
  if (!isFromEarlier && dayOf(deadline) <= dayOf(now)) return `${prefix} ${time}`;
  return `${prefix} ${formatInstant(deadline, { timeZone, month: 'short', day: 'numeric' }, 'en-US')} ${time}`;
}
