import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { showLastingNoticeAt } from '@/app/session/data/lastingNotices';
import { activeBooking, type Booking, isAwaited } from '../../model/booking';
import { agreesWith } from '../../model/journal/corrections';
import type { ReservationOperation } from '../../model/journal/journalState';
import { startMinute } from '../../model/reservationTime';
import { movedTexts, orderedTexts, tablelessTexts } from '../../model/workspace/promptTexts';
import { applyOperation, loadBookings, loadOccupiedTables } from '../reservationApi';
import { transient } from '../transient';

/** The tablet may be at another location by now, whose staff do not know these guests. */
const tell = ({ restaurant_id }: Booking, news: { title: string; message: string }) =>
  showLastingNoticeAt(restaurant_id, { kind: 'info', ...news, order: news.message });

/** Staff have led the guests to the table that they saw, and they are seated where another device has put them. */
export function tellOfOtherTable(shown?: Booking | null, seated?: Booking) {
  if (!shown?.table_id || seated?.status !== 'seated') return;
  if (seated.table_id !== shown.table_id) tell(seated, movedTexts(seated, shown));
}

/** The time was free when staff promised it, and its last table has since gone to a guest who booked online, say. */
function tellOfMissingTable({ command, seen }: ReservationOperation, [booked]: Booking[]) {
  if (command.kind !== 'save' || !booked || booked.table_id || !isAwaited(booked)) return;
  const isElsewhen = seen && startMinute(seen) !== startMinute(booked);
  const hasLostTable = seen?.table_id && (isElsewhen || seen.party_size !== booked.party_size);
  const isCalledBack = seen && !activeBooking(seen) && !isElsewhen;
  if (command.input.auto_assign || hasLostTable || isCalledBack) tell(booked, tablelessTexts(booked));
}

async function sittingOf(restaurantId: string, booking: Booking) {
  const sittings = await readWithDeadline((signal) => loadOccupiedTables(restaurantId, signal));
  return sittings.find(({ reservation_id }) => reservation_id === booking.id);
}

/** Otherwise the sitting begins with the arrival. */
const EARLIER_MS = 1_000;

/**
 * Guests who have ordered by QR are taken for those who booked. If they are others, "Change table" would take their bill
 * along, and leave their table free. Tables that were joined ahead are held just as early, but by nobody.
 */
async function tellOfGuestsBefore(restaurantId: string, seated?: Booking) {
  if (seated?.status !== 'seated') return;
  const sitting = await sittingOf(restaurantId, seated);
  if (!sitting || sitting.joined_table_ids.length > 0) return;
  if (Date.parse(seated.updated_at) - Date.parse(sitting.started_at) > EARLIER_MS)
    tell(seated, orderedTexts(seated));
}

async function applyAndTell(restaurantId: string, operation: ReservationOperation): Promise<Booking[]> {
  const rows = await applyOperation(restaurantId, operation);
  if (operation.command.kind === 'seat') {
    tellOfOtherTable(operation.rows[0], rows[0]);
    void tellOfGuestsBefore(restaurantId, rows[0]).catch(() => undefined);
  }
  tellOfMissingTable(operation, rows);
  return rows;
}

/** Guests who held no table are given one by this device, unless another has given them one already. */
function withoutGivenTable(operation: ReservationOperation, current: Booking): ReservationOperation {
  const { command, seen } = operation;
  if (command.kind !== 'save' || !seen || activeBooking(seen) || !current.table_id) return operation;
  return { ...operation, command: { ...command, input: { ...command.input, table_id: seen.table_id } } };
}

/** A change that is refused because another device has added a note, say, is made on the booking as it is now. */
export async function sendOperation(
  restaurantId: string,
  operation: ReservationOperation,
): Promise<Booking[]> {
  try {
    return await applyAndTell(restaurantId, operation);
  } catch (error) {
    const { command, current: insistedOn } = operation;
    if (transient(error) || command.kind !== 'save' || !command.id || insistedOn) throw error;
    const ids = [command.id];
    const [current] = await readWithDeadline((signal) => loadBookings(restaurantId, ids, signal));
    const isStale = current && current.updated_at !== command.expected;
    if (!isStale) throw error;
    const change = withoutGivenTable(operation, current);
    if (!agreesWith(change, current)) throw error;
    return applyAndTell(restaurantId, { ...change, current });
  }
}
