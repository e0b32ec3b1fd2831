import { readWithDeadline } from '@/backend/readWithDeadline';
import type { Booking } from '../../model/booking';
import { isContested, laidOver } from '../../model/journal/changes';
import { isSave, type ReservationOperation } from '../../model/journal/journalState';
import { applyOperation, loadBookings } from '../reservationApi';
import { transient } from '../transient';

/** A change that is refused because another device has added a note, say, is made on the booking as it is now. */
export async function sendOperation(
  restaurantId: string,
  operation: ReservationOperation,
): Promise<Booking[]> {
  try {
    return await applyOperation(restaurantId, operation);
  } catch (error) {
    if (transient(error) || !isSave(operation) || !operation.command.id) throw error;
    const ids = [operation.command.id];
    const [current] = await readWithDeadline((signal) => loadBookings(restaurantId, ids, signal));
    const isStale = current && current.updated_at !== operation.command.expected;
    if (!isStale || (!operation.insists && isContested(operation, current))) throw error;
    return applyOperation(restaurantId, laidOver(operation, current));
  }
}
