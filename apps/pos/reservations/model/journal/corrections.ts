import { reservationSaveInput } from '../bookingDraft';
import { inBackendTerms, type ReservationJournalState, type ReservationOperation } from './journalState';

/** One save, and the arrival if it still stands, in place of a refused change of a booking and those made after it. */
function folded(refused: ReservationOperation, later: ReservationOperation[]): ReservationOperation[] | null {
  const chain = [refused, ...later];
  const base = refused.command.kind === 'save' ? refused.command : refused.basedOn;
  const correction = later.filter(({ command }) => command.kind === 'save').at(-1);
  const [first, last] = [refused.rows[0], later.at(-1)?.rows[0]];
  if (!base || !first || !last || correction?.command.kind !== 'save') return null;
  if (chain.some(({ command }) => command.kind === 'assign')) return null;

  const arrival = last.status === 'seated' && chain.find(({ command }) => command.kind === 'seat');
  const { id, expected } = base;
  const { input } = correction.command;
  const status = arrival ? 'confirmed' : input.status;
  const command = {
    ...correction.command,
    id,
    expected,
    input: reservationSaveInput({ ...input, status }, id),
  };
  if (!arrival) return [{ ...correction, command, rows: [last] }];

  const { updated_at } = first;
  return [
    { ...correction, command, rows: [{ ...last, status, updated_at }] },
    { ...arrival, rows: [last], basedOn: { id: last.id, expected: updated_at } },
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
