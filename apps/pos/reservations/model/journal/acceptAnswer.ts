import { indexById } from '@/lib/collections';
import type { Booking } from '../booking';
import { isContested, laidOver } from './changes';
import {
  isSave,
  MAX_CONFIRMED,
  type ReservationJournalState,
  type ReservationOperation,
  resolved,
} from './journalState';

const MAX_ALIASES = 2000;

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

/** Retires an accepted operation, and makes those behind it on what the backend answered. */
export function acceptAnswer(
  state: ReservationJournalState,
  operationId: string,
  answer: readonly Booking[],
): ReservationJournalState {
  const accepted = state.operations.find(({ id }) => id === operationId);
  if (!accepted) return state;

  const pairs = pairsOf(accepted.rows, answer);
  const renamed = pairs.filter(({ sent, answered }) => sent.id !== answered.id);
  const added = renamed.map(({ sent, answered }) => [sent.id, answered.id] as const);
  const aliases = Object.fromEntries([...Object.entries(state.aliases), ...added].slice(-MAX_ALIASES));

  function following(operation: ReservationOperation): ReservationOperation {
    const next = resolved(aliases, operation);
    if (!isSave(next)) return next;
    const base = pairs.find(
      ({ sent, answered }) => next.command.expected === sent.updated_at && next.rows[0]?.id === answered.id,
    );
    if (!base) return next;
    // An earlier version of the app has kept no copy of what staff saw.
    const edit = { ...next, seen: next.seen ?? base.sent };
    // If another device has changed the same field, the backend refuses the revision that this one made up.
    return isContested(edit, base.answered) ? next : laidOver(edit, base.answered);
  }

  return {
    operations: state.operations.filter((operation) => operation !== accepted).map(following),
    confirmed: [...indexById([...state.confirmed, ...answer]).values()].slice(-MAX_CONFIRMED),
    aliases,
  };
}
