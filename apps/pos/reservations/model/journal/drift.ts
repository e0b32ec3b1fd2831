// A save sends a whole booking. One that was made from this device's forecast of a row must not undo what the backend's
// answer turned out to hold: the table or customer that it chose, or what another device had saved meanwhile.

import { activeBooking, type Booking } from '../booking';
import { PLACEMENT_FIELDS, type SaveInput } from '../bookingDraft';
import { withoutSeconds } from '../reservationTime';

/** The backend fills these in by itself. */
const CHOSEN_FIELDS = ['table_id', 'room_id', 'customer_id', 'capacity_override'] as const;

const FIELDS = [
  ...CHOSEN_FIELDS,
  ...(['date', 'time', 'party_size', 'duration_minutes', 'short_seating', 'experience_id'] as const),
  ...(['guest_name', 'guest_phone', 'guest_email', 'status', 'running_late'] as const),
  ...(['seating', 'occasion', 'occasion_type', 'allergies', 'notes'] as const),
];

type Field = (typeof FIELDS)[number];
type Values = Partial<Pick<Booking, Field>>;

export interface Drift {
  forecast: Values;
  /** The fields in which the answer differed. */
  answered: Values;
}

export const isAmong = (fields: readonly string[]) => (field: string) => fields.includes(field);

const isChosen = isAmong(CHOSEN_FIELDS);

function differ(field: Field, ...rows: [Values, Values]): boolean {
  const [first, second] = rows.map(({ [field]: value }) => {
    if (typeof value !== 'string') return value;
    return field === 'time' ? withoutSeconds(value) : value.trim();
  });
  return first !== second;
}

export const changedFields = (from: Values, to: Values): Field[] =>
  FIELDS.filter((field) => differ(field, from, to));

const valuesOf = (row: Values, fields: readonly Field[]): Values =>
  Object.fromEntries(fields.map((field) => [field, row[field]]));

export function driftOf(forecast: Booking, answered: Booking): Drift | null {
  const drifted = changedFields(forecast, answered);
  if (drifted.length === 0) return null;
  return { forecast: valuesOf(forecast, FIELDS), answered: valuesOf(answered, drifted) };
}

/**
 * The save as if it had been made from the answer. Null when it changes a field that someone else has changed too,
 * unless staff insist on it.
 */
export function rebased<Save extends { input: SaveInput; override: boolean }>(
  save: Save,
  { forecast, answered }: Drift,
  { insisting = false } = {},
): Save | null {
  const own: Values = { ...forecast, ...save.input, capacity_override: save.override };
  const isEdited = (field: Field) => differ(field, own, forecast);
  const drifted = FIELDS.filter((field) => field in answered);
  const isContested = (field: Field) => isEdited(field) && differ(field, own, answered);
  // Staff's choice wins over the backend's. But the backend moves no booking that has a table: other staff did that.
  const wasMoved = !!forecast.table_id && 'table_id' in answered;
  if (!insisting && wasMoved && isContested('table_id')) return null;
  if (!insisting && drifted.some((field) => !isChosen(field) && isContested(field))) return null;

  // A table was given for a certain time and party, and a customer for a certain number.
  const status = isEdited('status') ? save.input.status : (answered.status ?? save.input.status);
  const leavesTable = wasMoved
    ? isContested('table_id')
    : !activeBooking({ status }) || isEdited('table_id') || PLACEMENT_FIELDS.some(isEdited);
  const isDropped = (field: Field) =>
    field === 'customer_id' ? isEdited('guest_phone') : leavesTable && isChosen(field);
  const kept = valuesOf(
    answered,
    drifted.filter((field) => !isEdited(field) && !isDropped(field)),
  );
  return { ...save, input: { ...save.input, ...kept }, override: kept.capacity_override ?? save.override };
}
