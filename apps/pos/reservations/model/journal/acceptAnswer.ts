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
    const { answered } =
      pairs.find(
        ({ sent, answered }) =>
          next.seen?.updated_at === sent.updated_at && next.rows.some(({ id }) => id === answered.id),
      ) ?? {};
    // If another device has changed the same field, the backend refuses the revision that this one made up.
    const isBasedOnAnswer = answered && isSave(next) && !isContested(next, answered);
    return isBasedOnAnswer ? laidOver(next, answered) : next;
  }

  return {
    operations: state.operations.filter((operation) => operation !== accepted).map(following),
    confirmed: [...indexById([...state.confirmed, ...answer]).values()].slice(-MAX_CONFIRMED),
    aliases,
  };
}
