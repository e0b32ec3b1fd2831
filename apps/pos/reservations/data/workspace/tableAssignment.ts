import { whenOnline } from '@/app/backend/posConnection';
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import type { TableAssignment } from '../../model/availability/assignmentSolutions';
import { seatedHolds } from '../../model/availability/nowSeating';
import { type Booking, isAssignable, isSameBooking } from '../../model/booking';
import { PLACEMENT_FIELDS } from '../../model/bookingDraft';
import { withoutTable } from '../../model/bookingEntry';
import { changedFields, isAmong } from '../../model/journal/drift';
import type { ReservationTable } from '../../model/reservationTable';
import { findExperience, findServiceTable } from '../../model/serviceInfo';
import { assignmentOffer, bookingOnTable } from '../../model/workspace/tableChoice';
import { applyAssignments } from '../bookingWrites';
import { loadOccupiedTables } from '../reservationApi';
import { availability } from '../reservationService';
import { openBooking } from './bookingDetail';
import type { Workspace } from './workspace';
import { NO_TABLE_CHOICE } from './workspaceState';

/** The selected booking. Another tablet may have seated or cancelled it while staff were choosing. */
function bookingToPlace({ booking, set }: Workspace): Booking {
  const row = booking();
  if (row && isAssignable(row)) return row;
  set(NO_TABLE_CHOICE);
  throw new Error('This reservation is no longer waiting for a table.');
}

/** The tables of other guests, who may have no booking. Offline, the bookings are all there is to go by. */
async function othersSeated({ restaurantId, store, rows }: Workspace, booking: Booking) {
  const read = readWithDeadline((signal) => whenOnline(() => loadOccupiedTables(restaurantId, signal)));
  const sessions = await read.catch(() => []);
  const others = sessions.filter(({ reservation_id }) => reservation_id !== booking.id);
  return seatedHolds(others, rows(), store.get().service.timezone);
}

/** What the last table had cut short, if this one is free for all of it. Or it would be given away under the guests. */
async function wholeStay(
  { restaurantId, store }: Workspace,
  booking: Booking,
  { id, room_id }: ReservationTable,
) {
  if (!booking.short_seating) return {};
  const experience = findExperience(store.get().service, booking.experience_id);
  const { duration_minutes } = withoutTable(booking, experience);
  const tables = await availability(restaurantId, { ...booking, room_id, duration_minutes }, booking.id);
  const isFree = tables.some((table) => table.id === id && table.available);
  return isFree ? { duration_minutes, short_seating: null } : {};
}

async function assign(workspace: Workspace, tableId: string) {
  const { restaurantId, store, set } = workspace;
  const asked = bookingToPlace(workspace);
  const table = findServiceTable(store.get().service, tableId);
  if (!table) return;
  set({ assignmentPrompt: null });
  const tables = await availability(restaurantId, { ...asked, room_id: table.room_id }, asked.id);
  const answer = tables.find(({ id }) => id === tableId);
  const holds = answer?.available ? [] : await othersSeated(workspace, asked);
  const stay = answer?.available ? await wholeStay(workspace, asked, table) : {};

  // Staff may have cancelled, or turned to another booking, while the backend answered.
  const booking = workspace.booking();
  if (!booking || !isSameBooking(booking, asked) || !store.get().selectingTable) return;
  if (answer?.available) {
    await workspace.update(booking, { table_id: table.id, room_id: table.room_id, ...stay });
    set(NO_TABLE_CHOICE);
  } else {
    set({ assignmentPrompt: assignmentOffer(booking, table, workspace.rows(), answer?.reason, holds) });
  }
}

/** A tap on the floor; beside the tables the id is empty. */
export async function tapTable(workspace: Workspace, tableId: string): Promise<void> {
  workspace.set({ selectedTableId: tableId });
  if (workspace.store.get().selectingTable) {
    if (tableId) await workspace.run(() => assign(workspace, tableId));
  } else if (tableId) {
    const row = bookingOnTable(workspace.rows(), tableId, workspace.cursor.get());
    if (row) openBooking(workspace, row.id);
  } else {
    workspace.select(null);
  }
}

export function confirmTableAssignment(workspace: Workspace): Promise<void> {
  return workspace.run(async () => {
    const booking = bookingToPlace(workspace);
    const offer = workspace.store.get().assignmentPrompt;
    if (!offer) return;
    // The stay and the seats were worked out for the time and the party that staff have read of.
    if (changedFields(offer.booking, booking).some(isAmong(PLACEMENT_FIELDS))) {
      workspace.set({ assignmentPrompt: null });
      throw new Error('This reservation has just been changed on another device. Choose its table again.');
    }
    const { table, duration, oversized } = offer;
    const seating = {
      table_id: table.id,
      room_id: table.room_id,
      duration_minutes: duration,
      short_seating: duration < booking.duration_minutes ? duration : booking.short_seating,
    };
    await workspace.update(booking, seating, oversized);
    workspace.set(NO_TABLE_CHOICE);
  });
}

export function autoAssign(
  workspace: Workspace,
  assignments: TableAssignment[],
  proposed: ReadonlyMap<string, Booking>,
): Promise<void> {
  return workspace.run(async () => {
    workspace.bookings.patch(await applyAssignments(workspace.restaurantId, assignments, proposed));
    workspace.set({ dialog: null });
  });
}
