// Every write succeeds on the device at once: it is journalled, and answers the booking as it will be.
import { indexById } from '@/lib/collections';
import type { TableAssignment } from '../model/availability/assignmentSolutions';
import { type Booking, localBookingId } from '../model/booking';
import { type BookingDraft, newOperationId, reservationSaveInput } from '../model/bookingDraft';
import { withoutTable } from '../model/bookingEntry';
import { buffersOf } from '../model/experience';
import type { ReservationCommand } from '../model/journal/journalState';
import { bookingSchema } from '../model/readBookings';
import { findExperience, findServiceTable } from '../model/serviceInfo';
import { journalFor } from './journal/journalRegistry';
import { syncInBackground } from './journal/reservationSync';
import { cachedRows, loadServiceCache } from './reservationCache';

async function beginWrite(restaurantId: string) {
  const journal = await journalFor(restaurantId);
  const service = await loadServiceCache(restaurantId);
  const bookings = indexById(await cachedRows(restaurantId));
  return {
    service,
    findBooking: (id: string) => bookings.get(journal.resolve(id)) ?? bookings.get(id),
    resolve: (id: string) => journal.resolve(id),
    async enqueue(command: ReservationCommand, rows: Booking[], seen?: Booking, id = newOperationId()) {
      await journal.enqueue({ id, command, rows, seen });
      void syncInBackground(restaurantId);
    },
  };
}

/** Queued changes tell each other apart by revision, so it rises even within one millisecond. */
function unsentRevision(previous?: Booking) {
  const earliest = (Date.parse(previous?.updated_at ?? '') || 0) + 1;
  return {
    sync_state: 'pending',
    updated_at: new Date(Math.max(Date.now(), earliest)).toISOString(),
  } as const;
}

/** Creates a booking, or changes one: `edited` is the copy that staff had before them. */
export async function saveBooking(
  restaurantId: string,
  draft: BookingDraft,
  edited?: Booking,
  override = false,
): Promise<Booking> {
  const { service, findBooking, resolve, enqueue } = await beginWrite(restaurantId);
  const operationId = newOperationId();
  const id = edited?.id ?? null;
  const existing = id ? findBooking(id) : undefined;
  const experience = findExperience(service, draft.experience_id);
  const input = {
    ...(draft.status === 'no-show' ? withoutTable(draft, experience) : draft),
    pos_request_id: draft.pos_request_id || operationId,
  };
  const revision = unsentRevision(existing);
  const row = bookingSchema.parse({
    ...existing,
    ...input,
    ...buffersOf(experience),
    ...revision,
    id: id ? resolve(id) : localBookingId(input.pos_request_id),
    restaurant_id: restaurantId,
    reference: existing?.reference ?? null,
    table_name: findServiceTable(service, input.table_id)?.name ?? '',
    // The device has no names of rooms but those that the backend has given its bookings.
    room_name: existing?.room_id === input.room_id ? existing.room_name : '',
    created_at: existing?.created_at ?? revision.updated_at,
    capacity_override: override,
    pos_tab_id: existing?.pos_tab_id ?? null,
  });
  const expected = edited?.updated_at ?? null;
  const save = { kind: 'save', id, input: reservationSaveInput(input, id), expected, override } as const;
  await enqueue(save, [row], edited, operationId);
  return row;
}

export async function seatBooking(
  restaurantId: string,
  id: string,
  registerId: string,
  staffId: string,
): Promise<Booking> {
  const { findBooking, enqueue } = await beginWrite(restaurantId);
  const booking = findBooking(id);
  if (!booking) throw new Error('Reload this reservation before seating its guests.');
  const row: Booking = { ...booking, ...unsentRevision(booking), status: 'seated', running_late: false };
  await enqueue({ kind: 'seat', id, registerId, staffId }, [row]);
  return row;
}

/** One change of all these bookings. */
export async function applyAssignments(
  restaurantId: string,
  assignments: TableAssignment[],
): Promise<Booking[]> {
  const { service, findBooking, enqueue } = await beginWrite(restaurantId);
  const rows = assignments.map(({ reservationId, tableId, oversized }): Booking => {
    const booking = findBooking(reservationId);
    const table = findServiceTable(service, tableId);
    if (!booking || !table) throw new Error('Reload reservations before assigning tables.');
    const { id: table_id, room_id, name: table_name } = table;
    const seating = { table_id, room_id, table_name, capacity_override: oversized };
    return { ...booking, ...seating, ...unsentRevision(booking), status: 'confirmed' };
  });
  await enqueue({ kind: 'assign', assignments }, rows);
  return rows;
}
