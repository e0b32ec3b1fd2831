// Every write succeeds on the device at once: it is journalled, and answers the booking as it will be.
import { indexById } from '@/lib/collections';
import type { TableAssignment } from '../model/availability/assignmentSolutions';
import { type Booking, bookingSchema, localBookingId } from '../model/booking';
import { type BookingDraft, newOperationId, reservationSaveInput } from '../model/bookingDraft';
import { buffersOf } from '../model/experience';
import type { ReservationCommand, ReservationOperation } from '../model/journal/journalState';
import { findExperience, findServiceTable } from '../model/serviceInfo';
import { journalFor } from './journal/journalRegistry';
import { syncInBackground } from './journal/reservationSync';
import { cachedRows, loadServiceCache } from './reservationCache';

async function beginWrite(restaurantId: string) {
  const journal = await journalFor(restaurantId);
  const service = await loadServiceCache(restaurantId);
  const bookings = indexById(await cachedRows(restaurantId));
  const operationId = newOperationId();
  return {
    service,
    operationId,
    findBooking: (id: string) => bookings.get(journal.resolve(id)) ?? bookings.get(id),
    resolve: (id: string) => journal.resolve(id),
    async enqueue(command: ReservationCommand, rows: Booking[], basedOn?: ReservationOperation['basedOn']) {
      await journal.enqueue({ id: operationId, command, rows, basedOn });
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

/** Creates a booking, or with `id` edits one. `expected` is the `updated_at` of the copy that staff edited. */
export async function saveBooking(
  restaurantId: string,
  draft: BookingDraft,
  id: string | null = null,
  expected: string | null = null,
  override = false,
): Promise<Booking> {
  const { service, operationId, findBooking, resolve, enqueue } = await beginWrite(restaurantId);
  const existing = id ? findBooking(id) : undefined;
  const input = {
    ...draft,
    ...(draft.status === 'no-show' && { table_id: null, short_seating: null }),
    pos_request_id: draft.pos_request_id || operationId,
  };
  const revision = unsentRevision(existing);
  const row = bookingSchema.parse({
    ...existing,
    ...input,
    ...buffersOf(findExperience(service, input.experience_id)),
    ...revision,
    id: id ? resolve(id) : localBookingId(input.pos_request_id),
    restaurant_id: restaurantId,
    reference: existing?.reference ?? null,
    table_name: findServiceTable(service, input.table_id)?.name ?? '',
    room_name: existing?.room_name ?? '',
    created_at: existing?.created_at ?? revision.updated_at,
    capacity_override: override,
    pos_tab_id: existing?.pos_tab_id ?? null,
  });
  const basedOn = id ? expected || (existing?.updated_at ?? null) : null;
  await enqueue({ kind: 'save', id, input: reservationSaveInput(input, id), expected: basedOn, override }, [
    row,
  ]);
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
  await enqueue({ kind: 'seat', id, registerId, staffId }, [row], {
    id: booking.id,
    expected: booking.updated_at,
  });
  return row;
}

/** One operation, so the backend makes all of the assignments or none. */
export async function applyAssignments(
  restaurantId: string,
  assignments: TableAssignment[],
): Promise<Booking[]> {
  const { service, findBooking, enqueue } = await beginWrite(restaurantId);
  const rows = assignments.map(({ reservationId, tableId, oversized }): Booking => {
    const booking = findBooking(reservationId);
    const table = findServiceTable(service, tableId);
    if (!booking || !table) throw new Error('Reload reservations before assigning tables.');
    return {
      ...booking,
      ...unsentRevision(booking),
      table_id: table.id,
      table_name: table.name,
      room_id: table.room_id,
      status: 'confirmed',
      capacity_override: oversized,
    };
  });
  await enqueue({ kind: 'assign', assignments }, rows);
  return rows;
}
