/*
 * Turns a booking's status, lateness and sync state into the label that staff read.
 */
import type { Booking, BookingStatus } from './booking';

export const SEATED_TABLE_COLOR = '#0E60FD';

/**
 * As a full record, it fails to compile when a status has no label.
 */
const LABELS: Record<BookingStatus, string> = {
  pending: 'Unconfirmed',
  confirmed: 'Expected',
  seated: 'Arrived',
  completed: 'Completed',
  cancelled: 'Cancelled',
  voided: 'Voided',
  'no-show': 'No show',
  waitlist: 'Waitlist',
  declined: 'Declined',
};

/** "Arrived" would be untrue of guests whom the backend still expects. */
export function reservationStatusLabel({ status, running_late, sync_state }: Booking) {
  // Tested first, so a refused change shows whatever status the booking has.
  if (sync_state === 'blocked') return 'Not saved';
  return status === 'confirmed' && running_late ? 'Running late' : LABELS[status];
}
