import type { Placement } from '../bookingDraft';
import { buffersOf, type ReservationExperience } from '../experience';
import { clock, MINUTES_PER_DAY, minutes, withoutSeconds } from '../reservationTime';

const SLOT_MINUTES = 15;

/** The first and last minute at which a stay can start, counted from the midnight before the service opens. */
function startRange(experience: ReservationExperience, duration: number) {
  const opens = minutes(experience.service_start);
  const end = minutes(experience.service_end);
  const closes = end < opens ? end + MINUTES_PER_DAY : end;
  const { buffer_before, buffer_after } = buffersOf(experience);
  return { first: opens + buffer_before, last: closes - duration - buffer_after, closes };
}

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
  const { first, last, closes } = startRange(experience, draft.duration_minutes);
  const ofDay = minutes(draft.time);
  // The small hours belong to the service that began the evening before.
  const start = ofDay + MINUTES_PER_DAY < closes ? ofDay + MINUTES_PER_DAY : ofDay;
  return start >= first && start <= last;
}

export function upcomingSlots(slots: readonly string[], time: string): string[] {
  return slots.filter((slot) => slot > time).sort();
}
