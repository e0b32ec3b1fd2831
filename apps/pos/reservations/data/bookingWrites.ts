// Every write succeeds on the device at once: it is journalled, and answers the booking as it will be.
import { indexById } from '@/lib/collections';
import type { TableAssignment } from '../model/availability/assignmentSolutions';
import { type Booking, localBookingId } from '../model/booking';
import { type BookingDraft, newOperationId, reservationSaveInput } from '../model/bookingDraft';
import { withoutTable } from '../model/bookingEntry';
import { buffersOf } from '../model/experience';
import type { ReservationOperation } from '../model/journal/journalState';
import { readBooking } from '../model/readBookings';
import { findExperience, findServiceTable } from '../model/serviceInfo';
import { journalFor } from './journal/journalRegistry';
import { syncInBackground } from './journal/reservationSync';
import { cachedRows, loadServiceCache } from './reservationCache';

async function beginWrite(restaurantId: string) {
  const journal = await journalFor(restaurantId);
  const service = await loadServiceCache(restaurantId);
  const bookings = indexById(await cachedRows(restaurantId));
  return {
    restaurantId,
    service,
    findBooking: (id: string) => bookings.get(journal.resolve(id)) ?? bookings.get(id),
    resolve: (id: string) => journal.resolve(id),
    async enqueue(operations: ReservationOperation[]) {
      await journal.enqueue(operations);
      void syncInBackground(restaurantId);
    },
  };
}

type Write = Awaited<ReturnType<typeof beginWrite>>;

/** Queued changes tell each other apart by revision, so it rises even within one millisecond. */
function unsentRevision(previous?: Booking) {
  const earliest = (Date.parse(previous?.updated_at ?? '') || 0) + 1;
  return {
    sync_state: 'pending',
    updated_at: new Date(Math.max(Date.now(), earliest)).toISOString(),
  } as const;
}

function saveOperation(
  { restaurantId, service, findBooking, resolve }: Write,
  draft: BookingDraft,
  edited: Booking | undefined,
  override: boolean,
): { operation: ReservationOperation; row: Booking } {
  const operationId = newOperationId();
  const id = edited?.id ?? null;
  const existing = id ? findBooking(id) : undefined;
  const experience = findExperience(service, draft.experience_id);
  const input = {
    ...(draft.status === 'no-show' ? withoutTable(draft, experience) : draft),
    pos_request_id: draft.pos_request_id || operationId,
  };
  const revision = unsentRevision(existing);
  const row = readBooking({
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
  const command = {
    kind: 'save',
    id,
    input: reservationSaveInput(input, id),
    expected: edited?.updated_at ?? null,
    override,
  } as const;
  return { operation: { id: operationId, command, rows: [row], seen: edited }, row };
}

/** Creates a booking, or changes one: `edited` is the copy that staff had before them. */
export async function saveBooking(
  restaurantId: string,
  draft: BookingDraft,
  edited?: Booking,
  override = false,
): Promise<Booking> {
  const write = await beginWrite(restaurantId);
  const { operation, row } = saveOperation(write, draft, edited, override);
  await write.enqueue([operation]);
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
  const command = { kind: 'seat', id, registerId, staffId } as const;
  await enqueue([{ id: newOperationId(), command, rows: [row], seen: booking }]);
  return row;
}

/**
 * Each is a save of a booking as it was `proposed`. So none replaces a table that another device has chosen meanwhile,
 * and one that is refused holds back no other.
 */
export async function applyAssignments(
  restaurantId: string,
  assignments: TableAssignment[],
  proposed: ReadonlyMap<string, Booking>,
): Promise<Booking[]> {
  const write = await beginWrite(restaurantId);
  const saves = assignments.map(({ reservationId, tableId, oversized }) => {
    const booking = proposed.get(reservationId);
    const table = findServiceTable(write.service, tableId);
    if (!booking || !table) throw new Error('Reload reservations before assigning tables.');
    const seating = { table_id: table.id, room_id: table.room_id, status: 'confirmed' } as const;
    return saveOperation(write, { ...booking, ...seating }, booking, oversized);
  });
  await write.enqueue(saves.map(({ operation }) => operation));
  return saves.map(({ row }) => row);
}
