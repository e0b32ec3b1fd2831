/*
 * Holds the wording of the prompts about status changes, table offers and failed syncs.
 */
import type { Booking, BookingStatus } from '../booking';
import type { AssignmentOffer } from './tableChoice';

/** The changes of status that are asked about first. */
export const STATUS_QUESTIONS: Partial<Record<BookingStatus, string>> = {
  cancelled: 'Cancel reservation?',
  voided: 'Void reservation?',
  declined: 'Decline reservation?',
};

/**
 * An offer can be both short and oversized. The title then names the capacity, and the message
 * gives both the seats and the minutes.
 */
export function offerTexts({ duration, oversized }: AssignmentOffer, booking: Booking) {
  const seats = oversized ? 'This party exceeds the table’s seat count. ' : '';
  const isShort = duration < booking.duration_minutes;
  return {
    title: oversized ? 'Table capacity' : 'Short seating',
    message:
      seats + (isShort ? `This table is available for ${duration} minutes.` : 'Assign this table anyway?'),
  };
}

export function syncErrorTexts(error: string, guestName: string) {
  // Matched by its exact wording: if that text changes where it is raised, this error falls back
  // to the general message.
  if (error !== 'This table already has seated guests.') {
    return { title: 'Reservation not synced', message: guestName ? `${guestName}: ${error}` : error };
  }
  return {
    title: 'Arrival not saved',
    message: `${guestName || 'This guest'}: the assigned table has an open session. Close that session or change tables, then retry.`,
  };
}
