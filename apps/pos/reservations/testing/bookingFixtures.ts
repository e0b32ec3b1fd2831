/*
 * Makes bookings, drafts, tables and experiences for tests, with defaults that agree with each
 * other: a 19:00 booking on `DAY` falls within the default service. Each maker lets the test
 * override just the fields it is about.
 */
import type { Booking } from '../model/booking';
import { type BookingDraft, emptyDraft } from '../model/bookingDraft';
import type { ReservationExperience } from '../model/experience';
import { bookingSchema } from '../model/readBookings';
import type { ReservationTable } from '../model/reservationTable';

export const DAY = '2026-06-12';

export const draftOf = (fields: Partial<BookingDraft> = {}): BookingDraft => ({
  ...emptyDraft(DAY, '19:00'),
  guest_name: 'Ada Byron',
  ...fields,
});

/**
 * The given fields come last and so win over the draft and the stamps. The result goes through the
 * schema, so a fixture that it rejects throws here.
 */
export function bookingOf(id: string, fields: Partial<Booking> = {}): Booking {
  const stamp = `${DAY}T10:00:00Z`;
  const stored = { id, restaurant_id: 'restaurant', created_at: stamp, updated_at: stamp };
  return bookingSchema.parse({ ...draftOf(), ...stored, ...fields });
}

/**
 * All seats are on one side, as the tests need just their total.
 */
export const tableOf = (id: string, seats: number, room_id = 'room'): ReservationTable => ({
  id,
  name: id,
  room_id,
  seats_top: seats,
  seats_right: 0,
  seats_bottom: 0,
  seats_left: 0,
});

export const experienceOf = (fields: Partial<ReservationExperience> = {}): ReservationExperience => ({
  id: 'dinner',
  name: 'Dinner',
  active: true,
  type: 'full-availability',
  room_ids: [],
  min_party_size: 1,
  max_party_size: 8,
  service_start: '18:00:00',
  service_end: '22:00:00',
  duration_minutes: 90,
  buffer_before: 0,
  buffer_after: 0,
  preloaded_slots: [],
  ...fields,
});
