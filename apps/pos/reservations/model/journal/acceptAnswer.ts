import { indexById } from '@/lib/collections';
import { type Booking, isAwaited } from '../booking';
import { PLACEMENT_FIELDS } from '../bookingDraft';
import {
  inBackendTerms,
  MAX_CONFIRMED,
  type ReservationJournalState,
  type ReservationOperation,
  revisionKey,
} from './journalState';

const MAX_TRANSLATIONS = 2000;

interface Pair {
  sent: Booking;
  answered: Booking;
}

function pairsOf(sentRows: readonly Booking[], answer: readonly Booking[]): Pair[] {
  return sentRows.flatMap((sent) => {
    const answered = answer.find(
      (row) => row.id === sent.id || (sent.pos_request_id && row.pos_request_id === sent.pos_request_id),
    );
    return answered ? [{ sent, answered }] : [];
  });
}

/** Edits made before the backend chose a table keep that table, for as long as none of them moves the booking. */
function withChosenTable(operations: ReservationOperation[], { sent, answered }: Pair) {
  if (sent.table_id || !answered.table_id) return operations;
  const { table_id, table_name, room_id, room_name } = answered;
  const place = { table_id, table_name, room_id, room_name };
  let base = sent;

  return operations.map((operation) => {
    const { command, rows } = operation;
    if (command.kind !== 'save' || command.id !== base.id || command.expected !== base.updated_at) {
      return operation;
    }
    const { input } = command;
    const staysPut = PLACEMENT_FIELDS.every((field) => input[field] === base[field]);
    if (input.table_id || !isAwaited(input) || !staysPut) return operation;
    base = rows[0] ?? base;
    return {
      ...operation,
      command: { ...command, input: { ...input, ...place } },
      rows: rows.map((row) => ({ ...row, ...place })),
    };
  });
}

const newestOf = (entries: Record<string, string>) =>
  Object.fromEntries(Object.entries(entries).slice(-MAX_TRANSLATIONS));

/** Retires an accepted operation, and rebases those behind it on what the backend answered. */
export function acceptAnswer(
  state: ReservationJournalState,
  operationId: string,
  answer: readonly Booking[],
): ReservationJournalState {
  const accepted = state.operations.find(({ id }) => id === operationId);
  if (!accepted) return state;

  const aliases = { ...state.aliases };
  const revisions = { ...state.revisions };
  let operations = state.operations.filter((operation) => operation !== accepted);
  for (const pair of pairsOf(accepted.rows, answer)) {
    const { sent, answered } = pair;
    if (sent.id !== answered.id) aliases[sent.id] = answered.id;
    revisions[revisionKey(sent.id, sent.updated_at)] = answered.updated_at;
    operations = withChosenTable(operations, pair);
  }

  const next = {
    operations,
    confirmed: [...indexById([...state.confirmed, ...answer]).values()].slice(-MAX_CONFIRMED),
    aliases: newestOf(aliases),
    revisions: newestOf(revisions),
  };
  return { ...next, operations: operations.map((operation) => inBackendTerms(next, operation)) };
}
