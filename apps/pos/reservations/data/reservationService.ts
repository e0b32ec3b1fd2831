// What screens read: the backend's answer, or the device's own while the backend is out of reach.
import { whenOnline } from '@/backend/posConnection';
import { addDays } from '@/lib/zonedTime';
import { busySpan, busyTimes, isFree } from '../model/availability/busySpans';
import { availableTimesFor, localAvailability } from '../model/availability/localAvailability';
import {
  nowTableOptions,
  SHORTEST_STAY_MINUTES,
  type TableOccupation,
  type WalkInTableOption,
} from '../model/availability/nowSeating';
import { type Booking, isLocalBookingId } from '../model/booking';
import type { Placement } from '../model/bookingDraft';
import { buffersOf, type ReservationExperience } from '../model/experience';
import { type GuestMatch, guestsAmong } from '../model/guestMatch';
import { unsyncedRows } from '../model/journal/journalState';
import type { AvailableTable } from '../model/reservationTable';
import { isInWindow, withoutSeconds } from '../model/reservationTime';
import { findExperience, type ReservationServiceInfo } from '../model/serviceInfo';
import { journalFor, overlayReservations } from './journal/journalRegistry';
import * as reservationApi from './reservationApi';
import {
  cachedRows,
  loadServiceCache,
  loadWindowCache,
  noteUnstored,
  saveServiceCache,
  saveWindowCache,
} from './reservationCache';
import { transient } from './transient';

/** The booking being edited, which never stands in its own way. */
type OwnId = string | null | undefined;

async function onlineOr<Result>(
  online: Promise<Result>,
  fallback: () => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  try {
    return await online;
  } catch (error) {
    if (signal?.aborted || !transient(error)) throw error;
    return fallback();
  }
}

async function currentId(restaurantId: string, id: OwnId): Promise<string | null> {
  const journal = await journalFor(restaurantId);
  return id ? journal.resolve(id) : null;
}

export function loadService(
  restaurantId: string,
  signal: AbortSignal,
  noFallback = false,
): Promise<ReservationServiceInfo> {
  async function online() {
    const service = await whenOnline(() => reservationApi.loadService(restaurantId, signal));
    await saveServiceCache(restaurantId, service);
    return service;
  }
  async function stored() {
    const service = await loadServiceCache(restaurantId);
    if (!service) throw new Error('Connect once to load this restaurant’s reservation settings.');
    return service;
  }
  return noFallback ? online() : onlineOr(online(), stored, signal);
}

interface LoadedWindow {
  /** Without this device's unsent changes. */
  rows: Booking[];
  /** They are what the device had, and may be out of date. */
  isStored: boolean;
}

export async function loadWindow(
  restaurantId: string,
  from: string,
  to: string,
  signal: AbortSignal,
): Promise<LoadedWindow> {
  const journal = await journalFor(restaurantId);
  async function online() {
    const knownBefore = journal.state.confirmed;
    const rows = await whenOnline(() => reservationApi.loadWindow(restaurantId, from, to, signal));
    // Not waited for: it is in memory at once, and a busy month takes a while to reach the disk.
    void saveWindowCache(restaurantId, { from, to, rows });
    await journal.observe(rows, { from, to }, knownBefore).catch(noteUnstored);
    return { rows, isStored: false };
  }
  async function stored() {
    const last = await loadWindowCache(restaurantId);
    if (!last) throw new Error('This date range has not been loaded on this device. Connect to load it.');
    if (to < last.from || from > last.to)
      throw new Error('Only previously loaded dates are available offline.');
    return { rows: last.rows.filter(({ date }) => isInWindow(date, { from, to })), isStored: true };
  }
  return onlineOr(online(), stored, signal);
}

export async function availability(
  restaurantId: string,
  draft: Placement,
  reservationId?: OwnId,
  signal?: AbortSignal,
): Promise<AvailableTable[]> {
  const journal = await journalFor(restaurantId);
  const service = await loadServiceCache(restaurantId);
  const experience = findExperience(service, draft.experience_id);
  const ownId = await currentId(restaurantId, reservationId);
  const idOnBackend = ownId && !isLocalBookingId(ownId) ? ownId : null;

  async function local() {
    if (!service) throw new Error('Connect once to load table availability.');
    return localAvailability(draft, service.tables, await cachedRows(restaurantId), experience, ownId);
  }
  const ask = () => reservationApi.availability(restaurantId, draft, idOnBackend, signal);
  const tables = await onlineOr(whenOnline(ask), local, signal);
  // The booking has just reached the backend, which may have taken it for somebody else's.
  if ((await currentId(restaurantId, reservationId)) !== ownId)
    return availability(restaurantId, draft, reservationId, signal);

  // The backend knows nothing yet of the tables that this device has promised.
  const promised = busyTimes(unsyncedRows(journal.state), ownId);
  const wanted = busySpan(draft, buffersOf(experience));
  return tables.map((table) =>
    isFree(wanted, promised.get(table.id))
      ? table
      : { ...table, available: false, reason: 'Table is occupied' },
  );
}

/** A stay can reach over midnight, so the days on either side count too. */
async function bookingsAround(restaurantId: string, date: string, signal: AbortSignal): Promise<Booking[]> {
  await journalFor(restaurantId);
  const read = () => reservationApi.loadWindow(restaurantId, addDays(date, -1), addDays(date, 1), signal);
  const rows = await onlineOr(whenOnline(read), () => cachedRows(restaurantId), signal);
  return overlayReservations(restaurantId, rows);
}

/** A booking may keep its own time: its notes change even if its party has outgrown the tables. */
export async function availableTimes(
  restaurantId: string,
  draft: Placement,
  reservationId: OwnId,
  signal: AbortSignal,
): Promise<string[]> {
  const service = await loadServiceCache(restaurantId);
  const experience = findExperience(service, draft.experience_id);
  if (!service || !experience) return [];
  const bookings = await bookingsAround(restaurantId, draft.date, signal);
  const ownId = await currentId(restaurantId, reservationId);
  const own = bookings.find(({ id }) => id === ownId);
  const isUnmoved = own?.date === draft.date && own.party_size === draft.party_size;
  const free = availableTimesFor(draft, service.tables, bookings, experience, ownId);
  return isUnmoved ? [...free, withoutSeconds(own.time)] : free;
}

/** Where guests sit, and which tables are joined for some. */
export const loadSessions = (restaurantId: string, signal: AbortSignal): Promise<TableOccupation[]> =>
  whenOnline(() => reservationApi.loadOccupiedTables(restaurantId, signal));

/** Fails offline: only the backend knows where guests are sitting. */
export async function walkInOptions(
  restaurantId: string,
  draft: Placement,
  experience: ReservationExperience | undefined,
  reservationId: OwnId,
  signal: AbortSignal,
): Promise<WalkInTableOption[]> {
  const shortestStay = { ...draft, experience_id: null, duration_minutes: SHORTEST_STAY_MINUTES };
  const [tables, bookings, sessions] = await Promise.all([
    availability(restaurantId, shortestStay, reservationId, signal),
    bookingsAround(restaurantId, draft.date, signal),
    reservationApi.loadOccupiedTables(restaurantId, signal),
  ]);
  const ownId = await currentId(restaurantId, reservationId);
  return nowTableOptions(tables, bookings, sessions, draft, experience, ownId);
}

export function findGuests(restaurantId: string, text: string, signal: AbortSignal): Promise<GuestMatch[]> {
  const amongBookings = async () => guestsAmong(await cachedRows(restaurantId), text);
  const online = whenOnline(() => reservationApi.findGuests(restaurantId, text, signal));
  return onlineOr(online, amongBookings, signal);
}
