import { readWithDeadline } from '@/app/backend/readWithDeadline';
import type { Booking } from '../../model/booking';
import { agreesWith } from '../../model/journal/corrections';
import type { ReservationOperation } from '../../model/journal/journalState';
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
    const { command, current: insistedOn } = operation;
    if (transient(error) || command.kind !== 'save' || !command.id || insistedOn) throw error;
    const ids = [command.id];
    const [current] = await readWithDeadline((signal) => loadBookings(restaurantId, ids, signal));
    const isStale = current && current.updated_at !== command.expected;
    if (!isStale || !agreesWith(operation, current)) throw error;
    return applyOperation(restaurantId, { ...operation, current });
  }
}
