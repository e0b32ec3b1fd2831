import { indexById } from '@/lib/collections';
import { type Booking, hasMovedOn } from '../booking';
import { reservationSaveInput } from '../bookingDraft';
import { changedFields, driftOf, isAmong, rebased } from './drift';
import {
  inBackendTerms,
  type ReservationCommand,
  type ReservationJournalState,
  type ReservationOperation,
  type SaveCommand,
} from './journalState';

/** A later change was made on the row that staff saw, which may lack what another device had added to the booking. */
function onWhatWasSent(
  correction: SaveCommand,
  { command, rows: [shown] }: ReservationOperation,
): SaveCommand {
  const drift = shown && command.kind === 'save' && driftOf(shown, { ...shown, ...command.input });
  return (drift && rebased(correction, drift, { insisting: true })) || correction;
}

/** One save, and the arrival if it still stands, in place of a refused change of a booking and those made after it. */
function folded(refused: ReservationOperation, later: ReservationOperation[]): ReservationOperation[] | null {
  const chain = [refused, ...later];
  const { seen } = refused;
  const base =
    refused.command.kind === 'save' ? refused.command : seen && { id: seen.id, expected: seen.updated_at };
  const correction = later.filter(({ command }) => command.kind === 'save').at(-1);
  const [first, last] = [refused.rows[0], later.at(-1)?.rows[0]];
  if (!base || !first || !last || correction?.command.kind !== 'save') return null;
  if (chain.some(({ command }) => command.kind === 'assign')) return null;

  const arrival = last.status === 'seated' && chain.find(({ command }) => command.kind === 'seat');
  const { id, expected } = base;
  const save = onWhatWasSent(correction.command, refused);
  const status = arrival ? 'confirmed' : save.input.status;
  const command = {
    ...save,
    id,
    expected,
    input: reservationSaveInput({ ...save.input, status }, id),
  };
  if (!arrival) return [{ ...correction, command, rows: [last], seen }];

  const corrected = { ...last, status, updated_at: first.updated_at };
  return [
    { ...correction, command, rows: [corrected], seen },
    { ...arrival, rows: [last], seen: corrected },
  ];
}

/**
 * Staff answer a refusal by changing the booking, to another table for instance. That change would wait for ever behind
 * the one that it corrects, so it takes its place.
 */
export function withCorrections(state: ReservationJournalState): ReservationOperation[] {
  let { operations } = state;
  for (const refused of state.operations.filter(({ error }) => error)) {
    const place = operations.indexOf(refused);
    if (place < 0) continue;
    const rest = operations.slice(place + 1);
    const later = rest.filter(({ rows }) => rows.some(({ id }) => id === refused.rows[0]?.id));
    const replacement = folded(refused, later)?.map((operation) => inBackendTerms(state, operation));
    if (!replacement) continue;
    operations = [
      ...operations.slice(0, place),
      ...rest.filter((each) => !later.includes(each)),
      ...replacement,
    ];
  }
  return operations;
}

/** Settled by the guests' arrival and departure, or by the news that they will not come. */
const SETTLED_FIELDS = [
  ...(['date', 'time', 'duration_minutes', 'experience_id', 'room_id'] as const),
  ...(['party_size', 'table_id', 'short_seating', 'status', 'running_late'] as const),
];

/** About the guests, whatever becomes of their booking. */
const DETAIL_FIELDS = [
  ...(['guest_name', 'guest_phone', 'guest_email', 'customer_id'] as const),
  ...(['seating', 'occasion', 'occasion_type', 'allergies', 'notes'] as const),
];

/** What staff changed of the booking that they saw. */
const fieldsOf = ({ input, override }: SaveCommand, seen: Booking) =>
  changedFields(seen, { ...seen, ...input, capacity_override: override });

/** The booking, if another device has settled what this change would have decided. */
export function overtakenBy({ command, seen, current }: ReservationOperation): Booking | null {
  if (command.kind !== 'save' || !seen || !current || !hasMovedOn(seen, current)) return null;
  return fieldsOf(command, seen).some(isAmong(SETTLED_FIELDS)) ? current : null;
}

/**
 * Whether both this change and another device's can stand: they share no field, and one is of details alone. What both
 * have chosen alike is no longer a change.
 */
export function agreesWith({ command, seen }: ReservationOperation, current: Booking): boolean {
  if (command.kind !== 'save' || !seen) return false;
  const own = fieldsOf(command, seen).filter(isAmong(fieldsOf(command, current)));
  const theirs = changedFields(seen, current);
  return !own.some(isAmong(theirs)) && [own, theirs].some((fields) => fields.every(isAmong(DETAIL_FIELDS)));
}

/** Staff who insist have not read what another device has noted meanwhile, and a guest's life may hang on it. */
function allAllergies(seen: string, own: string, theirs: string): string {
  if (theirs === seen || own.includes(theirs)) return own;
  return own === seen || theirs.includes(own) ? theirs : `${theirs}, ${own}`;
}

/** What is sent: the change as if it had been made on the booking as another device has left it. */
export function commandOf({ command, seen, current }: ReservationOperation): ReservationCommand {
  if (command.kind !== 'save' || !seen || !current) return command;
  let save = command;
  if (hasMovedOn(seen, current)) {
    const settled = Object.fromEntries(SETTLED_FIELDS.map((field) => [field, seen[field]]));
    save = { ...save, input: { ...save.input, ...settled }, override: seen.capacity_override };
  }
  const drift = driftOf(seen, current);
  save = (drift && rebased(save, drift, { insisting: true })) ?? save;
  const allergies = allAllergies(seen.allergies, save.input.allergies, current.allergies);
  return { ...save, input: { ...save.input, allergies }, expected: current.updated_at };
}

/** For staff who insist on changes of bookings that another device has changed too. `current` are those bookings now. */
export function insistedOn(
  state: ReservationJournalState,
  current: readonly Booking[],
): ReservationOperation[] {
  const bookings = indexById(current);
  return withCorrections(state).map((operation) => {
    const id = operation.rows[0]?.id ?? '';
    const booking = bookings.get(id);
    // Later changes of a booking build on its first.
    bookings.delete(id);
    return booking ? { ...operation, current: booking } : operation;
  });
}
