import { readWithDeadline } from '@/backend/readWithDeadline';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import { type Booking, type CustomerGroup, isLocalBookingId, isSameBooking } from '../../model/booking';
import { journalFor } from '../journal/journalRegistry';
import { loadCustomerId } from '../reservationApi';
import { loadWindow } from '../reservationService';
import { chooseExperience } from './serviceSettings';
import type { Workspace } from './workspace';

/** The backend links a new booking to its customer, so this device's copy may not know yet. */
async function customerOf(restaurantId: string, booking: Booking): Promise<string | null> {
  if (booking.customer_id) return booking.customer_id;
  const id = (await journalFor(restaurantId)).resolve(booking.id);
  return isLocalBookingId(id) ? null : readWithDeadline((signal) => loadCustomerId(restaurantId, id, signal));
}

export async function showGuestProfile(workspace: Workspace, booking: Booking): Promise<void> {
  try {
    const customerId = await customerOf(workspace.restaurantId, booking);
    // Staff may have turned to another booking while the backend answered.
    const selected = workspace.booking();
    if (!selected || !isSameBooking(selected, booking)) return;
    if (customerId) workspace.set({ customerId });
    else
      showNotices([
        { kind: 'info', title: 'No customer found', message: 'Reservation has no customer profile.' },
      ]);
  } catch {
    showFailure('Could not load customer', 'Check your connection and try again.');
  }
}

export function changeGuestGroup(workspace: Workspace, customerId: string, group: CustomerGroup): void {
  const { selected } = workspace.store.get();
  workspace.bookings.updateCustomerGroup(customerId, group);
  if (selected?.customer_id === customerId)
    workspace.select({ ...selected, customer: { customer_group: group } });
}

/** Leaves the profile for one of the guest's bookings, which may lie outside the loaded dates. */
export function openGuestReservation(workspace: Workspace, { id, date }: Pick<Booking, 'id' | 'date'>) {
  return workspace.run(async () => {
    const { signal } = new AbortController();
    const { customerId } = workspace.store.get();
    const thatDay = await loadWindow(workspace.restaurantId, date, date, signal);
    // They may have left the profile while the backend answered, for another guest.
    if (workspace.store.get().customerId !== customerId) return;
    const row = thatDay.rows.find((each) => each.id === id);
    if (!row) throw new Error('Reservation could not be loaded.');
    workspace.select(row, { customerId: null, detail: 'menu' });
    // That one day has replaced the device's copy of the month, and the same first day loads nothing by itself.
    if (row.date === workspace.store.get().anchorDate) void workspace.bookings.refresh();
    workspace.goToDate(row.date);
    if (row.experience_id) chooseExperience(workspace, row.experience_id);
    if (row.room_id) workspace.host().onRoom(row.room_id);
  });
}
