// The backend's side of reservations, with no journal and no fallback. Screens use the service instead.
import { z } from 'zod';
import { getSupabaseClient } from '@/backend/client';
import { answerOf, callRpc } from '@/backend/rpc';
import { object } from '@/lib/looseValues';
import type { Booking } from '../model/booking';
import type { Placement } from '../model/bookingDraft';
import { experienceSchema } from '../model/experience';
import { customerSchema, type GuestMatch, MAX_GUEST_MATCHES } from '../model/guestMatch';
import type { ReservationOperation } from '../model/journal/journalState';
import { readBookings } from '../model/readBookings';
import { type AvailableTable, availableSchema, tableSchema } from '../model/reservationTable';
import { normalizeOperatingHours, type ReservationServiceInfo } from '../model/serviceInfo';

/**
 * A page with fewer rows than this ends the reading in `loadWindow`, so the backend must not cap
 * its answers at a lower number.
 */
const PAGE_ROWS = 500;
/**
 * Shared by both booking reads, so that a booking has the same shape whether it came with a window
 * or by its id.
 */
const BOOKING_COLUMNS = '*,customer:customers(customer_group)';

const restaurantSchema = z.object({
  timezone: z.string().nullable(),
  operating_hours: z.unknown(),
  time_format: z.string().nullish(),
});

const occupationSchema = z.object({
  table_id: z.string().nullable(),
  joined_table_ids: z.array(z.string()),
  reservation_id: z.string().nullable(),
});

/**
 * Keeps a query within one restaurant. The `restaurants` table has no such column to filter by
 * here, and `loadService` selects its row by `id` instead.
 */
const rowsOf = (table: string, columns: string, restaurantId: string) =>
  getSupabaseClient().from(table).select(columns).eq('restaurant_id', restaurantId);

/**
 * Reads page after page until one comes back short. 3200 bookings take seven requests, the last
 * with 200 rows, and exactly 500 take two, the second empty. A failed page fails the whole read,
 * so a caller never gets part of a window.
 */
export async function loadWindow(restaurantId: string, from: string, to: string, signal: AbortSignal) {
  const rows: Booking[] = [];
  let isLast = false;
  while (!isLast) {
    // Many bookings can share a date and time. Ordering by `id` as well fixes their order, without
    // which a row could appear on two pages or on none. Both ends of `range` are inclusive, hence
    // the -1.
    const page = rowsOf('restaurant_reservations', BOOKING_COLUMNS, restaurantId)
      .gte('date', from)
      .lte('date', to)
      .order('date')
      .order('time')
      .order('id')
      .range(rows.length, rows.length + PAGE_ROWS - 1);
    const read = readBookings(await answerOf(page, signal));
    rows.push(...read);
    isLast = read.length < PAGE_ROWS;
  }
  return rows;
}

/**
 * An id that matches nothing brings no row and no error. `sendOperation` relies on that: without a
 * current row it throws the refusal that it already had.
 */
export async function loadBookings(restaurantId: string, ids: readonly string[], signal: AbortSignal) {
  const rows = rowsOf('restaurant_reservations', BOOKING_COLUMNS, restaurantId);
  return readBookings(await answerOf(rows.in('id', ids), signal));
}

export async function availability(
  restaurantId: string,
  draft: Placement,
  reservationId: string | null,
  signal?: AbortSignal,
): Promise<AvailableTable[]> {
  // `p_reservation_id` names the booking whose own table must not count as taken. The service
  // passes null for a booking that has only a local id, which the backend would not know.
  const question = {
    p_restaurant_id: restaurantId,
    p_date: draft.date,
    p_time: draft.time,
    p_party_size: draft.party_size,
    p_duration: draft.duration_minutes,
    p_experience_id: draft.experience_id,
    p_room_id: draft.room_id,
    p_reservation_id: reservationId,
  };
  return z.array(availableSchema).parse(await callRpc('reservation_table_availability', question, signal));
}

export async function loadService(
  restaurantId: string,
  signal: AbortSignal,
): Promise<ReservationServiceInfo> {
  const tableColumns = 'id,name,room_id,seats_top,seats_bottom,seats_left,seats_right';
  const settings = getSupabaseClient().from('restaurants').select('timezone,operating_hours,time_format');
  // The three reads run side by side, and one failure rejects them all, so settings are never
  // cached with a part missing.
  const [experiences, tables, restaurant] = await Promise.all([
    answerOf(rowsOf('reservation_experiences', '*', restaurantId).order('name'), signal),
    answerOf(rowsOf('restaurant_tables', tableColumns, restaurantId).order('name'), signal),
    answerOf(settings.eq('id', restaurantId).single(), signal),
  ]);
  // Hours pass as unknown here because `normalizeOperatingHours` deals with their shape. A null or
  // empty timezone becomes UTC, and a time format other than `12h` becomes `24h`.
  const { timezone, operating_hours, time_format } = restaurantSchema.parse(restaurant);
  return {
    operatingHours: normalizeOperatingHours(operating_hours),
    timeFormat: time_format === '12h' ? '12h' : '24h',
    experiences: z.array(experienceSchema).parse(experiences),
    tables: z.array(tableSchema).parse(tables),
    timezone: timezone || 'UTC',
  };
}

export async function findGuests(
  restaurantId: string,
  text: string,
  signal: AbortSignal,
): Promise<GuestMatch[]> {
  // Commas, brackets and wildcards would change the filter that the text goes into.
  const wanted = text.trim().replace(/[^\p{L}\p{N}@+. -]/gu, '');
  // One character would match a large share of the guests, so no request is made. The length
  // counts after the clean-up: `(a)` is one character.
  if (wanted.length < 2) return [];
  // The three conditions are joined by commas, which `or` reads as alternatives: `byron` may stand
  // anywhere in the name, phone number or email, in either case.
  const matches = rowsOf('customers', 'id,full_name,phone_e164,email,created_at', restaurantId)
    .or(['full_name', 'phone_e164', 'email'].map((column) => `${column}.ilike.%${wanted}%`).join(','))
    .limit(MAX_GUEST_MATCHES);
  return z.array(customerSchema).parse(await answerOf(matches, signal));
}

export async function loadOccupiedTables(restaurantId: string, signal: AbortSignal) {
  const columns = 'table_id,joined_table_ids,reservation_id';
  // A session without an end is one whose guests are still seated.
  const sessions = rowsOf('table_sessions', columns, restaurantId).is('ended_at', null);
  return z.array(occupationSchema).parse(await answerOf(sessions, signal));
}

export async function loadCustomerId(restaurantId: string, bookingId: string, signal: AbortSignal) {
  const booking = rowsOf('restaurant_reservations', 'customer_id', restaurantId).eq('id', bookingId);
  // `maybeSingle` lets a booking that is not found pass without an error, so that null covers both
  // this and a booking with no customer.
  const { customer_id } = object(await answerOf(booking.maybeSingle(), signal));
  return typeof customer_id === 'string' ? customer_id : null;
}

/** The only write. The backend answers a repeated operation as it did the first time. */
export async function applyOperation(restaurantId: string, operation: ReservationOperation) {
  // The operation's id is what lets the backend recognise a repeat. A resend after a lost answer
  // must therefore carry the same id, or the change could be made twice.
  const params = {
    p_restaurant_id: restaurantId,
    p_operation_id: operation.id,
    p_command: operation.command,
  };
  return readBookings(object(await callRpc('apply_pos_reservation_operation', params)).rows);
}
