import { reservationSaveInput } from '../bookingDraft';
import { changedFields } from './changes';
import { isSave, type ReservationOperation, type SaveOperation, withError } from './journalState';

const concerns = ({ rows }: ReservationOperation, bookingId?: string) =>
  rows.some(({ id }) => id === bookingId);

/** The batch of assignments without one of its bookings; nothing if that was all. */
function withoutBooking(batch: ReservationOperation, bookingId?: string): ReservationOperation[] {
  if (batch.command.kind !== 'assign') return [];
  const assignments = batch.command.assignments.filter(({ reservationId }) => reservationId !== bookingId);
  const rows = batch.rows.filter(({ id }) => id !== bookingId);
  return rows.length > 0 ? [{ ...batch, command: { ...batch.command, assignments }, rows }] : [];
}

function inPlaceOf(refused: ReservationOperation, correction: SaveOperation): SaveOperation {
  // It was made on a table or an arrival that never came to be.
  if (!isSave(refused)) return { ...correction, insists: true };
  const { id, expected, input: before } = refused.command;
  const { input } = correction.command;
  // An arrival is a change of its own.
  const status = input.status === 'seated' ? before.status : input.status;
  const command = {
    ...correction.command,
    id,
    expected,
    input: reservationSaveInput({ ...input, status }, id),
  };
  const chosen = [...(refused.chosen ?? []), ...changedFields(correction)];
  return { ...correction, command, seen: refused.seen, insists: refused.insists, chosen };
}

/**
 * Staff answer a refusal by changing the booking again, to another table for instance. That takes the place of what was
 * refused. Guests who have arrived meanwhile are seated after it.
 */
export function withChange(
  operations: readonly ReservationOperation[],
  added: ReservationOperation,
): ReservationOperation[] {
  const [row] = added.rows;
  const own = operations.filter((each) => concerns(each, row?.id));
  const refused = own.find(({ error }) => error);
  if (!refused || added.command.kind === 'assign') return [...operations, added];
  if (!isSave(added)) {
    return [...operations.map((each) => (own.includes(each) ? withError(each) : each)), added];
  }
  const others = operations.flatMap((each) => (own.includes(each) ? withoutBooking(each, row?.id) : each));
  const arrival = row?.status === 'seated' && own.find(({ command }) => command.kind === 'seat');
  const seating = arrival ? [withError({ ...arrival, rows: added.rows })] : [];
  return [...others, inPlaceOf(refused, added), ...seating];
}
