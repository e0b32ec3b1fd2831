import { showNotices } from '@/ui/notices/showNotices';
import type { Booking } from '../model/booking';

/** The key of the news that a booking is saved. */
export const BOOKING_SAVED = 'booking-saved';

export function announceBooking({ status, sync_state }: Booking, wasEdited = false): void {
  const addedTitle = status === 'waitlist' ? 'Added to waitlist' : 'Reservation saved';
  const title = wasEdited ? 'Reservation updated' : addedTitle;
  const message = sync_state === 'pending' ? 'Saved locally. Syncing changes.' : '';
  showNotices([{ kind: 'success', key: BOOKING_SAVED, title, message }]);
}
