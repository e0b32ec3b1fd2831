import { useState } from 'react';
import { sameJson } from '@/lib/json';
import { activeTill } from '../data/activeTill';
import { announceBooking } from '../data/announceBooking';
import { saveBooking, seatBooking } from '../data/bookingWrites';
import type { Booking } from '../model/booking';
import type { BookingDraft } from '../model/bookingDraft';

/** Books a walk-in and, when it has a table, seats it. The form runs one save at a time, and stays open for it. */
export function useWalkInSave(restaurantId: string, onDone: (booking: Booking) => void) {
  // Staff may put the tablet away while the table is still being checked.
  const [{ registerId, staffId }] = useState(activeTill);
  // Kept when the seating fails, so that the next attempt does not book the party twice.
  const [saved, setSaved] = useState<{ draft: BookingDraft; booking: Booking }>();

  async function bookAndSeat(draft: BookingDraft) {
    const sitsDown = draft.table_id && draft.status !== 'waitlist';
    const wanted: BookingDraft = { ...draft, status: sitsDown ? 'confirmed' : draft.status };
    const isSaved = saved && sameJson(saved.draft, wanted);
    const booking = isSaved ? saved.booking : await saveBooking(restaurantId, wanted, saved?.booking);
    setSaved({ draft: wanted, booking });
    if (sitsDown) return seatBooking(restaurantId, booking.id, registerId, staffId);
    announceBooking(booking);
    return booking;
  }

  const save = async (draft: BookingDraft) => onDone(await bookAndSeat(draft));
  return { save, savedBookingId: saved?.booking.id };
}
