import type { TableAssignment } from '../../model/availability/assignmentSolutions';
import { type Booking, isAssignable, isSameBooking } from '../../model/booking';
import { findServiceTable } from '../../model/serviceInfo';
import { assignmentOffer, bookingOnTable } from '../../model/workspace/tableChoice';
import { applyAssignments } from '../bookingWrites';
import { availability } from '../reservationService';
import { openBooking } from './bookingDetail';
import type { Workspace } from './workspace';
import { NO_TABLE_CHOICE } from './workspaceState';

/** The selected booking. Another tablet may have seated or cancelled it while staff were choosing. */
function bookingToPlace({ booking, store, set }: Workspace): Booking {
  const row = booking();
  if (row && isAssignable(row) && row.status === store.get().selected?.status) return row;
  set(NO_TABLE_CHOICE);
  throw new Error('This reservation is no longer waiting for a table.');
}

async function assign(workspace: Workspace, tableId: string) {
  const { restaurantId, store, set } = workspace;
  const asked = bookingToPlace(workspace);
  const table = findServiceTable(store.get().service, tableId);
  if (!table) return;
  set({ assignmentPrompt: null });
  const tables = await availability(restaurantId, { ...asked, room_id: table.room_id }, asked.id);

  // Staff may have cancelled, or turned to another booking, while the backend answered.
  const { selected, selectingTable } = store.get();
  if (!selected || !isSameBooking(selected, asked) || !selectingTable) return;
  const booking = bookingToPlace(workspace);
  const answer = tables.find(({ id }) => id === tableId);
  if (answer?.available) {
    await workspace.update(booking, { table_id: table.id, room_id: table.room_id });
    set(NO_TABLE_CHOICE);
  } else {
    set({ assignmentPrompt: assignmentOffer(booking, table, workspace.rows(), answer?.reason) });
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

export function autoAssign(workspace: Workspace, assignments: TableAssignment[]): Promise<void> {
  return workspace.run(async () => {
    workspace.bookings.patch(await applyAssignments(workspace.restaurantId, assignments));
    workspace.set({ dialog: null });
  });
}
