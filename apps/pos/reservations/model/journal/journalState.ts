import { indexById } from '@/lib/collections';
import type { TableAssignment } from '../availability/assignmentSolutions';
import { type Booking, isNewer, localBookingId } from '../booking';
import type { SaveInput } from '../bookingDraft';

export type ReservationCommand =
  | {
      kind: 'save';
      /** Null creates a booking. */
      id: string | null;
      input: SaveInput;
      /** The revision that the change was based on. */
      expected: string | null;
      /** The party may exceed the table's seats. */
      override: boolean;
    }
  | { kind: 'seat'; id: string; registerId: string; staffId: string }
  | { kind: 'assign'; assignments: TableAssignment[] };

export type SaveCommand = Extract<ReservationCommand, { kind: 'save' }>;

export interface ReservationOperation {
  id: string;
  command: ReservationCommand;
  /** What the bookings will look like, shown until the backend has answered. */
  rows: Booking[];
  /** The copy of the booking that staff changed. */
  seen?: Booking;
  /** Staff want their change made whatever another device has done to the same fields. */
  insists?: boolean;
  /** The fields that staff have chosen anew after a refusal: these hold, even where that puts back what they saw at first. */
  chosen?: readonly string[];
  /** The backend's refusal, while it blocks the operation. */
  error?: string;
  /** Staff have closed the notice of this refusal. */
  isRead?: boolean;
}

export interface SaveOperation extends ReservationOperation {
  command: SaveCommand;
}

export const isSave = (operation: ReservationOperation): operation is SaveOperation =>
  operation.command.kind === 'save';

export interface ReservationJournalState {
  operations: ReservationOperation[];
  /** Backend rows that may be newer than the last loaded window. */
  confirmed: Booking[];
  /** The backend's id for each local one. */
  aliases: Record<string, string>;
}

export const MAX_CONFIRMED = 1000;

export const emptyJournal = (): ReservationJournalState => ({ operations: [], confirmed: [], aliases: {} });

type Aliases = ReservationJournalState['aliases'];

export const resolveId = (aliases: Aliases, id: string): string => aliases[id] ?? id;

function resolvedCommand(aliases: Aliases, command: ReservationCommand): ReservationCommand {
  if (command.kind !== 'assign')
    return command.id ? { ...command, id: resolveId(aliases, command.id) } : command;
  const assignments = command.assignments.map((assignment) => ({
    ...assignment,
    reservationId: resolveId(aliases, assignment.reservationId),
  }));
  return { ...command, assignments };
}

/** The operation with every local id that the backend has answered for replaced by its own. */
export function resolved<Operation extends ReservationOperation>(
  aliases: Aliases,
  operation: Operation,
): Operation {
  return {
    ...operation,
    command: resolvedCommand(aliases, operation.command),
    rows: operation.rows.map((row) => (aliases[row.id] ? { ...row, id: resolveId(aliases, row.id) } : row)),
  };
}

/** Blocks the operation with an error, or without one queues it again. */
export function withError(operation: ReservationOperation, error?: string): ReservationOperation {
  const sync_state = error ? 'blocked' : 'pending';
  return { ...operation, error, isRead: false, rows: operation.rows.map((row) => ({ ...row, sync_state })) };
}

/** The first operation that is not blocked and shares no booking with one before it. */
export function nextOperation({ operations }: ReservationJournalState): ReservationOperation | undefined {
  const held = new Set<string>();
  for (const operation of operations) {
    const ids = operation.rows.map(({ id }) => id);
    if (!operation.error && !ids.some((id) => held.has(id))) return operation;
    for (const id of ids) held.add(id);
  }
  return undefined;
}

/** Each booking that has an unsent change, as its latest leaves it. Those that follow a refused one wait with it. */
export function unsyncedRows({ operations }: ReservationJournalState): Booking[] {
  const latest = new Map<string, Booking>();
  for (const row of operations.flatMap(({ rows }) => rows)) {
    const isHeld = latest.get(row.id)?.sync_state === 'blocked';
    latest.set(row.id, isHeld ? { ...row, sync_state: 'blocked' } : row);
  }
  return [...latest.values()];
}

/** Gives up a refused operation and the later ones of its bookings. Changes of other bookings stay, refused ones too. */
export function withoutOperation(
  { operations }: ReservationJournalState,
  refused: ReservationOperation,
): ReservationOperation[] {
  const givenUp = new Set(refused.rows.map(({ id }) => id));
  return operations.filter(({ rows }) => !rows.some(({ id }) => givenUp.has(id)));
}

/** The rows with everything that this device knows better. */
export function overlayJournal(state: ReservationJournalState, rows: Iterable<Booking>): Booking[] {
  const byId = indexById(rows);
  for (const row of state.confirmed) {
    const given = byId.get(row.id);
    // Of two copies of one revision, the feed's lacks the customer.
    const saysMore = given?.updated_at === row.updated_at && row.customer && given.customer === undefined;
    if (!given || saysMore || isNewer(row, given)) byId.set(row.id, row);
  }
  const unsynced = indexById(unsyncedRows(state));
  // A new booking can come with the feed before the answer that names it, and would look like a second one.
  const isUnnamed = ({ pos_request_id }: Booking) =>
    !!pos_request_id && unsynced.has(localBookingId(pos_request_id));
  if (unsynced.size > 0) for (const row of byId.values()) if (isUnnamed(row)) byId.delete(row.id);
  for (const row of unsynced.values()) byId.set(row.id, row);
  for (const localId of Object.keys(state.aliases)) byId.delete(localId);
  return [...byId.values()];
}
