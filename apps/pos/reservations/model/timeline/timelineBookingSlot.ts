import { addDays } from '@/lib/zonedTime';
import type { ReservationExperience } from '../experience';
import { clock, type Moment, minutes } from '../reservationTime';
import { SLOT_MINUTES } from './timelineMetrics';

export const slotStart = (minute: number): number => Math.floor(minute / SLOT_MINUTES) * SLOT_MINUTES;

export const serviceMinutes = (experience?: ReservationExperience) => ({
  opens: minutes(experience?.service_start ?? '00:00'),
  closes: minutes(experience?.service_end ?? '00:00'),
});

/**
 * The day and slot that a booking is listed under. One outside the service goes to the next service's first slot,
 * and one after midnight belongs to the evening before.
 */
export function timelineBookingSlot({ date, time }: Moment, experience?: ReservationExperience) {
  const { opens, closes } = serviceMinutes(experience);
  const minute = minutes(time);
  const slot = (day: string, at: number) => ({ day, time: clock(slotStart(at)) });

  if (closes === opens) return slot(date, minute);
  if (closes < opens && minute < closes) return slot(addDays(date, -1), minute);
  if (minute < opens) return slot(date, opens);
  if (closes > opens && minute >= closes) return slot(addDays(date, 1), opens);
  return slot(date, minute);
}
