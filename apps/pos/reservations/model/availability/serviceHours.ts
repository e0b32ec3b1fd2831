import { addDays } from '@/lib/zonedTime';
import type { Placement } from '../bookingDraft';
import { buffersOf, type ReservationExperience } from '../experience';
import {
  clock,
  MINUTES_PER_DAY,
  type Moment,
  minutes,
  startMinute,
  withoutSeconds,
} from '../reservationTime';

const SLOT_MINUTES = 15;

/** The first and last minute at which a stay can start, counted from the midnight before the service opens. */
function startRange(experience: ReservationExperience, duration: number) {
  const opens = minutes(experience.service_start);
  const end = minutes(experience.service_end);
  const closes = end < opens ? end + MINUTES_PER_DAY : end;
  const { buffer_before, buffer_after } = buffersOf(experience);
  return { first: opens + buffer_before, last: closes - duration - buffer_after, closes };
}

/** Preloaded starts name their own dates. */
function isInSmallHours(time: string, experience?: ReservationExperience): boolean {
  if (!experience || experience.type === 'preloaded') return false;
  return minutes(time) + MINUTES_PER_DAY < startRange(experience, 0).closes;
}

/** The date under which a moment is offered: the small hours belong to the service that began the evening before. */
export const nightOf = ({ date, time }: Moment, experience?: ReservationExperience): string =>
  isInSmallHours(time, experience) ? addDays(date, -1) : date;

/** The other way round: when, by the calendar, a time of that night's service falls. */
export const startOn = (night: string, time: string, experience?: ReservationExperience): Moment => ({
  date: isInSmallHours(time, experience) ? addDays(night, 1) : night,
  time,
});

/** The start times on offer, in the order of the service: those after midnight come last. */
export function slotsFor(experience: ReservationExperience, date: string): string[] {
  if (experience.type === 'preloaded') {
    return experience.preloaded_slots
      .filter((slot) => slot.date === date)
      .map(({ time }) => withoutSeconds(time));
  }
  const { first, last } = startRange(experience, experience.duration_minutes);
  const slots: string[] = [];
  for (let minute = first; minute <= last; minute += SLOT_MINUTES) slots.push(clock(minute));
  return slots;
}

export function isInsideHours(draft: Placement, experience: ReservationExperience): boolean {
  if (experience.type === 'preloaded') {
    return slotsFor(experience, draft.date).includes(withoutSeconds(draft.time));
  }
  const { first, last } = startRange(experience, draft.duration_minutes);
  const start = minutes(draft.time) + (isInSmallHours(draft.time, experience) ? MINUTES_PER_DAY : 0);
  return start >= first && start <= last;
}

/** When each slot of that night falls. */
const startsOf = (night: string, experience?: ReservationExperience) => (time: string) =>
  startMinute(startOn(night, time, experience));

/** Those of tonight's slots that are still to come, earliest first. */
export function upcomingSlots(
  slots: readonly string[],
  now: Moment,
  experience?: ReservationExperience,
): string[] {
  const startOf = startsOf(nightOf(now, experience), experience);
  return slots.filter((time) => startOf(time) > startMinute(now)).sort((a, b) => startOf(a) - startOf(b));
}

/** A booking keeps its time among the slots of its night, though none like it may be on offer any more. */
export function slotsWithOwn(slots: readonly string[], booked: Moment, experience?: ReservationExperience) {
  const own = withoutSeconds(booked.time);
  if (slots.includes(own)) return slots;
  const startOf = startsOf(nightOf(booked, experience), experience);
  return [...slots, own].sort((a, b) => startOf(a) - startOf(b));
}
