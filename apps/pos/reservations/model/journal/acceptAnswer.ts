import { indexById } from '@/lib/collections';
import type { Booking } from '../booking';
import { driftOf } from './drift';
import { inBackendTerms, MAX_CONFIRMED, type ReservationJournalState, revisionKey } from './journalState';

const MAX_TRANSLATIONS = 2000;
/** Only a screen that is still open can need one once its answer has been accepted. */
const MAX_DRIFTS = 100;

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

const newestOf = <Value>(entries: Record<string, Value>, limit = MAX_TRANSLATIONS) =>
  Object.fromEntries(Object.entries(entries).slice(-limit));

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
  const drifts = { ...state.drifts };
  const operations = state.operations.filter((operation) => operation !== accepted);
  for (const { sent, answered } of pairsOf(accepted.rows, answer)) {
    const key = revisionKey(sent.id, sent.updated_at);
    const drift = driftOf(sent, answered);
    if (sent.id !== answered.id) aliases[sent.id] = answered.id;
    revisions[key] = answered.updated_at;
    if (drift) drifts[key] = drift;
  }

  const next = {
    operations,
    confirmed: [...indexById([...state.confirmed, ...answer]).values()].slice(-MAX_CONFIRMED),
    aliases: newestOf(aliases),
    revisions: newestOf(revisions),
    drifts,
  };
  return {
    ...next,
    operations: operations.map((operation) => inBackendTerms(next, operation)),
    drifts: newestOf(drifts, MAX_DRIFTS),
  };
}
