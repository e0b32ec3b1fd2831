import { z } from 'zod';
import { MINUTES_PER_DAY, minutes } from './reservationTime';

export const experienceSchema = z.object({
  id: z.string(),
  name: z.string(),
  active: z.boolean(),
  /** "full-availability", "request-based" and "preloaded" have rules of their own. */
  type: z.string(),
  /** Empty for every room. */
  room_ids: z.array(z.string()),
  min_party_size: z.number(),
  max_party_size: z.number(),
  service_start: z.string(),
  /** Earlier than the start when the service runs past midnight. */
  service_end: z.string(),
  duration_minutes: z.number(),
  buffer_before: z.number(),
  buffer_after: z.number(),
  preloaded_slots: z.array(z.object({ date: z.string(), time: z.string() })),
});

export type ReservationExperience = z.infer<typeof experienceSchema>;

export interface Buffers {
  buffer_before: number;
  buffer_after: number;
}

/** The minutes that a booking of this experience holds its table around the stay. */
export function buffersOf(experience?: ReservationExperience): Buffers {
  if (experience?.type !== 'full-availability') return { buffer_before: 0, buffer_after: 0 };
  return { buffer_before: experience.buffer_before, buffer_after: experience.buffer_after };
}

export const usesRoom = ({ room_ids }: ReservationExperience, roomId: string): boolean =>
  room_ids.length === 0 || room_ids.includes(roomId);

export const takesParty = (experience: ReservationExperience, partySize: number): boolean =>
  partySize >= experience.min_party_size && partySize <= experience.max_party_size;

export const newBookingStatus = (experience?: ReservationExperience) =>
  experience?.type === 'request-based' ? 'pending' : 'confirmed';

/**
 * A test of whether a booking is shown with the chosen experience. Those of one that is no longer offered, or of none,
 * are shown with each: they could be found nowhere else.
 */
export function isListedWith(experienceId: string, experiences: readonly ReservationExperience[]) {
  const others = new Set(experiences.filter(({ active }) => active).map(({ id }) => id));
  others.delete(experienceId);
  return ({ experience_id }: { experience_id: string | null }) => !others.has(experience_id ?? '');
}

/** The minutes of a day that lie outside the service. */
export function closedIntervalsForExperience(experience?: ReservationExperience) {
  if (!experience) return [{ start: 0, end: MINUTES_PER_DAY }];
  const opens = minutes(experience.service_start);
  const closes = minutes(experience.service_end);
  if (closes === opens) return [];
  if (closes < opens) return [{ start: closes, end: opens }];
  const closed = [
    { start: 0, end: opens },
    { start: closes, end: MINUTES_PER_DAY },
  ];
  return closed.filter(({ start, end }) => end > start);
}

/** Where a day opens on the calendar: at the cursor, unless the service is closed then. */
export function openingMinute(experience: ReservationExperience, cursorTime: string): number {
  const cursor = minutes(cursorTime);
  const closed = closedIntervalsForExperience(experience);
  const isClosed = closed.some(({ start, end }) => cursor >= start && cursor < end);
  return isClosed ? minutes(experience.service_start) : cursor;
}
