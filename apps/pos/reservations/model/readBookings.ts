// By hand: a month is thousands of rows, over which a schema library takes ten times as long.
import { isRecord } from '@/lib/json';
import type { LooseRecord } from '@/lib/looseValues';
import { type Booking, type BookingStatus, statuses } from './booking';

type Guard<Value> = (value: unknown) => value is Value;

const isText: Guard<string> = (value) => typeof value === 'string';
const isNumber: Guard<number> = (value) => typeof value === 'number';
const isFlag: Guard<boolean> = (value) => typeof value === 'boolean';
const isTextOrNull: Guard<string | null> = (value) => value === null || isText(value);
const isNumberOrNull: Guard<number | null> = (value) => value === null || isNumber(value);
/**
 * The cast only satisfies the parameter type of `includes`; a value that is not in the list fails,
 * whatever its type.
 */
const isStatus = (value: unknown): value is BookingStatus => statuses.includes(value as BookingStatus);
const isSyncState: Guard<Booking['sync_state']> = (value) => value === 'pending' || value === 'blocked';
/**
 * Null passes, and so does a record with a text `customer_group`; the record's other fields are
 * kept as they came, without a check here.
 */
const isCustomer = (value: unknown): value is Booking['customer'] =>
  value === null || (isRecord(value) && isText(value.customer_group));

/**
 * The guard decides first, so null passes only where the guard admits it. `ifAbsent` stands in for
 * a missing field, not for a null one: a row without `allergies` gives '', one with `allergies:
 * null` throws. Null can itself be the fallback, since only undefined means that there is none.
 */
function read<Value>(row: LooseRecord, name: keyof Booking, isRight: Guard<Value>, ifAbsent?: Value): Value {
  const value = row[name];
  if (isRight(value)) return value;
  if (value === undefined && ifAbsent !== undefined) return ifAbsent;
  throw new TypeError(`A reservation cannot be read: its ${name} is wrong.`);
}

/**
 * Copies named fields into a new object, so a column that is not listed here is dropped. The first
 * wrong field throws, and no partial booking results. Date and time are checked as text, not for
 * their format.
 */
function readBooking(row: unknown): Booking {
  if (!isRecord(row)) throw new TypeError('A reservation cannot be read.');
  // Read ahead of the rest because `running_late` and the last step depend on it.
  const status = read(row, 'status', isStatus);
  // Where `?? ''` follows, null becomes an empty text, but the field must still be there:
  // `guest_phone: null` gives '', a missing `guest_phone` throws.
  const booking: Booking = {
    pos_request_id: read(row, 'pos_request_id', isTextOrNull, null),
    id: read(row, 'id', isText),
    restaurant_id: read(row, 'restaurant_id', isText),
    guest_name: read(row, 'guest_name', isText),
    guest_phone: read(row, 'guest_phone', isTextOrNull) ?? '',
    guest_email: read(row, 'guest_email', isTextOrNull) ?? '',
    customer_id: read(row, 'customer_id', isTextOrNull),
    experience_id: read(row, 'experience_id', isTextOrNull),
    room_id: read(row, 'room_id', isTextOrNull),
    table_id: read(row, 'table_id', isTextOrNull),
    party_size: read(row, 'party_size', isNumber),
    date: read(row, 'date', isText),
    time: read(row, 'time', isText),
    duration_minutes: read(row, 'duration_minutes', isNumber),
    buffer_before: read(row, 'buffer_before', isNumber, 0),
    buffer_after: read(row, 'buffer_after', isNumber, 0),
    status,
    running_late: read(row, 'running_late', isFlag, false) && status === 'confirmed',
    source: read(row, 'source', isText),
    seating: read(row, 'seating', isTextOrNull) ?? '',
    occasion: read(row, 'occasion', isTextOrNull) ?? '',
    notes: read(row, 'notes', isTextOrNull) ?? '',
    capacity_override: read(row, 'capacity_override', isFlag, false),
    allergies: read(row, 'allergies', isText, ''),
    occasion_type: read(row, 'occasion_type', isText, ''),
    short_seating: read(row, 'short_seating', isNumberOrNull, null),
    pos_tab_id: read(row, 'pos_tab_id', isTextOrNull, null),
    table_name: read(row, 'table_name', isText, ''),
    room_name: read(row, 'room_name', isText, ''),
    updated_at: read(row, 'updated_at', isText),
    created_at: read(row, 'created_at', isText),
  };
  // The next three keys are set only when the row has them. `overlayJournal` relies on a missing
  // customer staying undefined to tell which copy of a revision says more.
  if (row.sync_state !== undefined) booking.sync_state = read(row, 'sync_state', isSyncState);
  if (row.customer !== undefined) booking.customer = read(row, 'customer', isCustomer);
  if (row.reference !== undefined) booking.reference = read(row, 'reference', isTextOrNull);
  // A no-show gives up its table but keeps its `room_id`.
  return status === 'no-show' ? { ...booking, table_id: null, table_name: '', short_seating: null } : booking;
}

/** `parse` throws when a field is not what it should be. */
export const bookingSchema = { parse: readBooking };

/**
 * One unreadable row fails the whole list.
 */
export function readBookings(rows: unknown): Booking[] {
  if (!Array.isArray(rows)) throw new TypeError('The reservations cannot be read.');
  return rows.map(readBooking);
}
