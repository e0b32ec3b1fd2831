// What the booking form does to its draft.

import { z } from 'zod';
import { dialPrefix } from '@/lib/phoneNumbers';
import { SHORTEST_STAY_MINUTES, type WalkInTableOption } from './availability/nowSeating';
import { isInsideHours, startOn } from './availability/serviceHours';
import { type Booking, isAwaited } from './booking';
import { type BookingDraft, emptyDraft } from './bookingDraft';
import { newBookingStatus, type ReservationExperience, usesRoom } from './experience';
import type { GuestMatch } from './guestMatch';
import type { AvailableTable } from './reservationTable';
import { isClockTime, type Moment, restaurantNow, startMinute } from './reservationTime';
import { findServiceTable, type ReservationServiceInfo } from './serviceInfo';

const NAMELESS_WALK_IN = 'Walk Walkinson';

export const isWalkIn = ({ source }: BookingDraft): boolean => source === 'walk-in';

export const isCalendarDate = (date: string): boolean => z.iso.date().safeParse(date).success;

/** For now, in the table's room, with the experience that is under way there, or else the first on offer. */
export function walkInDraft(service: ReservationServiceInfo, shownRoomId: string, tableId?: string | null) {
  const { date, time } = restaurantNow(service.timezone);
  const roomId = findServiceTable(service, tableId)?.room_id ?? shownRoomId;
  const arrival = { ...emptyDraft(date, time, roomId), duration_minutes: 0 };
  const offered = service.experiences.filter((each) => each.active && usesRoom(each, roomId));
  const experience = offered.find((each) => isInsideHours(arrival, each)) ?? offered[0];
  return { ...emptyDraft(date, time, roomId, experience), source: 'walk-in' };
}

/** A walk-in needs no contact details. */
export function tidiedWalkIn(draft: BookingDraft): BookingDraft {
  const phone = draft.guest_phone.trim();
  return {
    ...draft,
    guest_name: draft.guest_name.trim() || NAMELESS_WALK_IN,
    guest_phone: phone === '+' ? '' : phone,
    guest_email: draft.guest_email.trim(),
  };
}

/** Another time needs another table, and a stay that its table had cut short is whole again. */
export function withoutTable(draft: BookingDraft, experience?: ReservationExperience): BookingDraft {
  const { duration_minutes } = (draft.short_seating && experience) || draft;
  return { ...draft, table_id: null, duration_minutes, short_seating: null };
}

export function onNight(
  draft: BookingDraft,
  night: string,
  experience?: ReservationExperience,
): BookingDraft {
  const { date } = startOn(night, draft.time, experience);
  return date === draft.date ? draft : { ...withoutTable(draft, experience), date };
}

/** Guests who were late, did not come at all or were on the waitlist are expected afresh once they have another time. */
export function expectedAfresh(draft: BookingDraft, edited?: Booking, experience?: ReservationExperience) {
  if (!edited || startMinute(edited) === startMinute(draft)) return draft;
  const status = isAwaited(draft) ? draft.status : newBookingStatus(experience);
  return { ...draft, status, running_late: false };
}

/** A time is offered when any table is free. Guests keep their own if it is among them, or get the smallest. */
export function atFreeTable(draft: BookingDraft, tables: readonly AvailableTable[]): BookingDraft {
  const free = tables.filter(({ available }) => available).sort((a, b) => a.capacity - b.capacity);
  const table = free.find(({ id }) => id === draft.table_id) ?? free[0];
  return { ...draft, table_id: table?.id ?? null };
}

/** `stay` is the usual one, which the table may not allow. */
export function seatedNow(
  draft: BookingDraft,
  now: Moment,
  table: WalkInTableOption,
  stay: number,
  experience?: ReservationExperience,
): BookingDraft {
  return {
    ...draft,
    ...now,
    table_id: table.id,
    room_id: table.room_id,
    duration_minutes: table.duration,
    short_seating: table.duration < stay ? table.duration : null,
    status: newBookingStatus(experience),
  };
}

/** Starts an empty phone number with the country's calling code. */
export function withCallingCode(draft: BookingDraft, countryCode?: string | null): BookingDraft {
  const prefix = dialPrefix(countryCode);
  if (prefix === '+' || draft.guest_phone.replace('+', '').trim()) return draft;
  return { ...draft, guest_phone: prefix };
}

/** What came with an earlier number's guest goes with that number. What staff have typed stays. */
export function forGuest(
  draft: BookingDraft,
  phone: string,
  guest?: GuestMatch,
  earlier?: GuestMatch,
): BookingDraft {
  const typed = (value: string, found?: string | null) => (value === found ? '' : value);
  return {
    ...draft,
    guest_phone: phone,
    customer_id: guest?.id ?? null,
    guest_name: guest?.full_name || typed(draft.guest_name, earlier?.full_name),
    guest_email: guest?.email || typed(draft.guest_email, earlier?.email),
  };
}

const isWholeFrom = (least: number, value: number) => Number.isInteger(value) && value >= least;

/** The first thing that keeps the draft from being saved. */
export function draftProblem(draft: BookingDraft): string | null {
  const email = draft.guest_email.trim();
  if (!isWalkIn(draft) && !draft.guest_name.trim()) return 'Enter a guest name.';
  if (!isWalkIn(draft) && !draft.guest_phone.trim()) return 'Enter a phone number.';
  if (!isCalendarDate(draft.date) || !isClockTime(draft.time)) return 'Choose a valid date and time.';
  if (email && !z.email().safeParse(email).success) return 'Enter a valid email address.';
  if (!isWholeFrom(1, draft.party_size) || !isWholeFrom(SHORTEST_STAY_MINUTES, draft.duration_minutes)) {
    return 'Choose a valid party size and duration.';
  }
  return null;
}
