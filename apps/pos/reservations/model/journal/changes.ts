// A save sends a whole booking, and must not undo what others have done to it since staff saw it.

import { type Booking, isLocalBookingId } from '../booking';
import { withoutSeconds } from '../reservationTime';
import type { SaveCommand, SaveOperation } from './journalState';

/** These follow from another field. */
const DERIVED_FIELDS = ['customer_id', 'room_id', 'capacity_override'] as const;

const FIELDS = [
  ...DERIVED_FIELDS,
  ...([
    'date',
    'time',
    'party_size',
    'duration_minutes',
    'short_seating',
    'experience_id',
    'table_id',
  ] as const),
  ...(['guest_name', 'guest_phone', 'guest_email', 'status', 'running_late'] as const),
  ...(['seating', 'occasion', 'occasion_type', 'allergies', 'notes'] as const),
];

type Field = (typeof FIELDS)[number];
type Values = Partial<Pick<Booking, Field>>;

/** The backend adds seconds to a time, and trims texts. */
function plain(value: Values[Field], field: Field) {
  if (typeof value !== 'string') return value;
  return field === 'time' ? withoutSeconds(value) : value.trim();
}

const differIn = (field: Field, a: Values, b: Values) => plain(a[field], field) !== plain(b[field], field);

const wantedBy = ({ input, override }: SaveCommand): Values => ({ ...input, capacity_override: override });

export function changedFields({ command, seen, chosen }: SaveOperation): Field[] {
  const wanted = { ...seen, ...wantedBy(command) };
  const changed = FIELDS.filter((field) => !seen || chosen?.includes(field) || differIn(field, wanted, seen));
  // The backend finds the customer of a new number.
  return changed.includes('guest_phone') ? [...changed, 'customer_id'] : changed;
}

/** Whether somebody else has given another value to what staff have changed. */
export function isContested(operation: SaveOperation, current: Booking): boolean {
  const { seen, command, chosen } = operation;
  if (!seen) return true;
  const wanted = wantedBy(command);
  const isContestable = (field: Field) =>
    !chosen?.includes(field) &&
    !DERIVED_FIELDS.some((derived) => derived === field) &&
    // The backend itself gives a new booking its table.
    !(field === 'table_id' && isLocalBookingId(seen.id));
  return changedFields(operation)
    .filter(isContestable)
    .some((field) => differIn(field, current, seen) && differIn(field, current, wanted));
}

/** What staff have changed of the booking that they saw, laid over the booking as it is now. */
export function laidOver(operation: SaveOperation, current: Booking): SaveOperation {
  const changed = changedFields(operation);
  const kept = FIELDS.filter((field) => !changed.includes(field));
  const values: Values = Object.fromEntries(kept.map((field) => [field, current[field]]));
  const { command } = operation;
  return {
    ...operation,
    command: {
      ...command,
      input: { ...command.input, ...values },
      override: values.capacity_override ?? command.override,
      expected: current.updated_at,
    },
    seen: current,
  };
}
