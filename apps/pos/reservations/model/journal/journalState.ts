import { indexById } from '@/lib/collections';
import type { TableAssignment } from '../availability/assignmentSolutions';
import { type Booking, isNewer, localBookingId } from '../booking';
import type { SaveInput } from '../bookingDraft';
import { type Drift, rebased } from './drift';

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
  /** Only in a journal that an earlier version of the app has left. */
  | { kind: 'assign'; assignments: TableAssignment[] };

export interface ReservationOperation {
  id: string;
  command: ReservationCommand;
  /** What the bookings will look like, shown until the backend has answered. */
  rows: Booking[];
  /** The copy of the booking that staff changed. */
  seen?: Booking;
  /** The booking as another device has left it, once staff insist on their change all the same. */
  current?: Booking;
  /** The backend's refusal, while it blocks the operation. */
  error?: string;
}

export interface ReservationJournalState {
  operations: ReservationOperation[];
  /** Backend rows that may be newer than the last loaded window. */
  confirmed: Booking[];
  /** The backend's id for each local one. */
  aliases: Record<string, string>;
  /** The backend's revision for each one that this device made up, by `revisionKey`. */
  revisions: Record<string, string>;
  /** Where the backend's row differed from the one that this device made up, by `revisionKey`. */
  drifts: Record<string, Drift>;
}

export const MAX_CONFIRMED = 1000;

export const emptyJournal = (): ReservationJournalState => ({
  operations: [],
  confirmed: [],
  aliases: {},
  revisions: {},
  drifts: {},
});

export const revisionKey = (id: string, updatedAt: string): string => `${id}:${updatedAt}`;

export const resolveId = ({ aliases }: ReservationJournalState, id: string): string => aliases[id] ?? id;

export type SaveCommand = Extract<ReservationCommand, { kind: 'save' }>;

type Terms = Pick<ReservationOperation, 'command' | 'seen'>;

/** A save that cannot be rebased keeps its made-up revision, which the backend refuses as stale. */
function saveInBackendTerms(
  state: ReservationJournalState,
  save: SaveCommand,
  knownAs: string,
  seen?: Booking,
): Terms {
  const id = resolveId(state, knownAs);
  // A screen may still hold a booking by its local id when a change of it was sent under the backend's.
  const key = [knownAs, id]
    .map((each) => revisionKey(each, save.expected ?? ''))
    .find((each) => state.revisions[each]);
  const expected = key && state.revisions[key];
  const drift = key && state.drifts[key];
  const current = drift ? rebased(save, drift) : save;
  if (!expected || !current) return { command: { ...save, id }, seen };
  return {
    command: { ...current, id, expected },
    seen: seen && { ...seen, ...(drift ? drift.answered : {}), id, updated_at: expected },
  };
}

function termsOf(state: ReservationJournalState, { command, seen }: ReservationOperation): Terms {
  if (command.kind === 'assign') {
    const assignments = command.assignments.map((assignment) => ({
      ...assignment,
      reservationId: resolveId(state, assignment.reservationId),
    }));
    return { command: { ...command, assignments } };
  }
  if (command.id === null) return { command };
  if (command.kind === 'seat') return { command: { ...command, id: resolveId(state, command.id) }, seen };
  return saveInBackendTerms(state, command, command.id, seen);
}

/** The operation with every local id and revision that the backend has answered for replaced by its own. */
export function inBackendTerms(
  state: ReservationJournalState,
  operation: ReservationOperation,
): ReservationOperation {
  return {
    ...operation,
    ...termsOf(state, operation),
    rows: operation.rows.map((row) =>
      state.aliases[row.id] ? { ...row, id: resolveId(state, row.id) } : row,
    ),
  };
}

/** Blocks the operation with an error, or without one queues it again. */
export function withError(operation: ReservationOperation, error?: string): ReservationOperation {
  const sync_state = error ? 'blocked' : 'pending';
  return { ...operation, error, rows: operation.rows.map((row) => ({ ...row, sync_state })) };
}

/** The first operation that is not blocked and shares no booking with one before it. */
export function nextOperation(state: ReservationJournalState): ReservationOperation | undefined {
  const held = new Set<string>();
  for (const operation of state.operations) {
    const ids = operation.rows.map(({ id }) => resolveId(state, id));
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

/** Gives up one operation and all that builds on it. Changes of other bookings stay, refused ones too. */
export function withoutOperation(
  state: ReservationJournalState,
  operationId: string,
): ReservationOperation[] {
  const givenUp = new Set<string>();
  return state.operations.filter((operation) => {
    const ids = operation.rows.map(({ id }) => resolveId(state, id));
    if (operation.id !== operationId && !ids.some((id) => givenUp.has(id))) return true;
    for (const id of ids) givenUp.add(id);
    return false;
  });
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
