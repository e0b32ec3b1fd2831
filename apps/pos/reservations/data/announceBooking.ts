import { showNotices } from '@/ui/notices/showNotices';
import type { Booking } from '../model/booking';
import { whoseBooking } from '../model/workspace/promptTexts';

/** With its day: the list stays at that of the last booking, and the next guests may want another. */
export function announceBooking(booking: Booking, wasEdited = false): void {
  const addedTitle = booking.status === 'waitlist' ? 'Added to waitlist' : 'Reservation saved';
  const isPending = booking.sync_state === 'pending';
  const message = `${whoseBooking(booking)}${isPending ? '. Saved locally. Syncing changes.' : ''}`;
  showNotices([{ kind: 'success', title: wasEdited ? 'Reservation updated' : addedTitle, message }]);
}
