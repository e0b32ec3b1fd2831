/*
 * Works out, from the bookings passed in, which tables a draft can take and which start times of
 * its night still have a table. Both answers rest on the same checks: the experience's limits, the
 * table's seats and room, and the table's busy spans. `localAvailability` tries them in that order
 * and reports the first that fails as the reason. Busy spans are built once per call and looked up
 * by table id; a table without an entry counts as free.
 */
import { seatCount } from '@/floor/model/floorRecords';
import type { Booking } from '../booking';
import type { Placement } from '../bookingDraft';
import { buffersOf, type ReservationExperience, takesParty, usesRoom } from '../experience';
import type { AvailableTable, ReservationTable } from '../reservationTable';
import { busySpan, busyTimes, isFree } from './busySpans';
import { isInsideHours, nightOf, slotsFor, startOn } from './serviceHours';

function experienceObjection(draft: Placement, experience?: ReservationExperience): string | null {
  if (!experience) return null;
  if (!experience.active) return 'Experience is inactive';
  if (!takesParty(experience, draft.party_size)) return 'Outside experience party-size limits';
  return isInsideHours(draft, experience) ? null : 'Outside experience booking times';
}

function tableObjection(draft: Placement, table: ReservationTable, experience?: ReservationExperience) {
  if (seatCount(table) < draft.party_size) return 'Not enough seats';
  return experience && !usesRoom(experience, table.room_id) ? 'Not part of this experience' : null;
}

const inRoomOf = ({ room_id }: Placement, tables: readonly ReservationTable[]) =>
  tables.filter((table) => !room_id || table.room_id === room_id);

/** The device's own answer to where a booking can sit, for when the backend cannot be asked. */
export function localAvailability(
  draft: Placement,
  tables: readonly ReservationTable[],
  bookings: readonly Booking[],
  experience?: ReservationExperience,
  excludeId?: string | null,
): AvailableTable[] {
  const busy = busyTimes(bookings, excludeId);
  const wanted = busySpan(draft, buffersOf(experience));
  // An objection from the experience holds for every table alike, so it is found once and outranks
  // a table's own.
  const objectionToAll = experienceObjection(draft, experience);
  return inRoomOf(draft, tables).map((table) => {
    const { id, name, room_id, room_name = '' } = table;
    const reason =
      objectionToAll ??
      tableObjection(draft, table, experience) ??
      (isFree(wanted, busy.get(id)) ? null : 'Reserved at this time');
    return { id, name, room_id, room_name, capacity: seatCount(table), available: !reason, reason };
  });
}

/** The start times of the draft's night at which some table is free. */
export function availableTimesFor(
  draft: Placement,
  tables: readonly ReservationTable[],
  bookings: readonly Booking[],
  experience: ReservationExperience,
  excludeId?: string | null,
): string[] {
  const busy = busyTimes(bookings, excludeId);
  // Seats and room do not depend on the start time, so tables are sifted once, before the slots
  // are tried.
  const suitable = inRoomOf(draft, tables).filter((table) => !tableObjection(draft, table, experience));
  const night = nightOf(draft, experience);
  // The draft's stay replaces the usual one, which moves the last generated start: with closing at
  // 22:00, 120 minutes and no buffers, nothing starts after 20:00.
  return slotsFor({ ...experience, duration_minutes: draft.duration_minutes }, night).filter((time) => {
    // In a service from 18:00 to 02:00, the 00:30 slot of 12 June is tried on 13 June.
    const candidate = { ...draft, ...startOn(night, time, experience) };
    if (experienceObjection(candidate, experience)) return false;
    const wanted = busySpan(candidate, buffersOf(experience));
    return suitable.some(({ id }) => isFree(wanted, busy.get(id)));
  });
}
