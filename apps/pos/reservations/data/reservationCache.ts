import { indexById } from '@/lib/collections';
import { isRecord, parseJson, sameJson } from '@/lib/json';
import { afterPaint } from '@/platform/afterPaint';
import { keyValue } from '@/platform/keyValue';
import { largeValues } from '@/platform/largeValues';
import type { Booking } from '../model/booking';
import { readBookings } from '../model/readBookings';
import { type DateWindow, isInWindow, restaurantNow } from '../model/reservationTime';
import type { ReservationServiceInfo } from '../model/serviceInfo';
import { journalFor, overlayReservations } from './journal/journalRegistry';
import { storageKey } from './storageKey';

interface KnownDates extends DateWindow {
  /** What is known of the nights around today, if this window does not hold them. Its bookings are among the rows too. */
  aroundToday?: DateWindow;
}

interface StoredWindow extends KnownDates {
  rows: Booking[];
}

const ROWS_AT_ONCE = 500;

// What was read last counts although a full disk cannot hold it.
const servicesInMemory = new Map<string, ReservationServiceInfo>();
/** Every write starts from the window, and a busy month is megabytes to read. */
const windowsInMemory = new Map<string, StoredWindow | null>();

function recordIn<Value>(text: string | null): Value | null {
  const value = parseJson(text);
  return isRecord(value) ? (value as Value) : null;
}

/** A full disk must not hide what has just been read. */
export const noteUnstored = (error: unknown) => console.warn('Could not store the reservations', error);

export const loadServiceCache = async (restaurantId: string) =>
  servicesInMemory.get(restaurantId) ??
  recordIn<ReservationServiceInfo>(await keyValue.getItem(storageKey(restaurantId, 'service')));

export async function saveServiceCache(restaurantId: string, service: ReservationServiceInfo): Promise<void> {
  servicesInMemory.set(restaurantId, service);
  await keyValue.setItem(storageKey(restaurantId, 'service'), JSON.stringify(service)).catch(noteUnstored);
}

/** A copy that cannot be read counts as none, so that it never stands in the way of a new booking. */
async function readWindow(restaurantId: string): Promise<StoredWindow | null> {
  try {
    const stored = recordIn<StoredWindow>(await largeValues.getItem(storageKey(restaurantId, 'window')));
    return stored && { ...stored, rows: readBookings(stored.rows) };
  } catch (error) {
    console.warn('Could not read the stored reservations', error);
    return null;
  }
}

/** The last window that was read online, and today's. */
export async function loadWindowCache(restaurantId: string): Promise<StoredWindow | null> {
  if (!windowsInMemory.has(restaurantId)) {
    const stored = await readWindow(restaurantId);
    // A fresh one may have come meanwhile.
    if (!windowsInMemory.has(restaurantId)) windowsInMemory.set(restaurantId, stored);
  }
  return windowsInMemory.get(restaurantId) ?? null;
}

/** With the dates just read in place of what was kept of them, and nothing of any night outside `dates`. */
function renewed(last: StoredWindow, read: StoredWindow, dates: KnownDates): StoredWindow {
  // One that has been moved to the dates just read is among their rows.
  const current = indexById(read.rows);
  const isKnown = (date: string) =>
    isInWindow(date, dates) || (!!dates.aroundToday && isInWindow(date, dates.aroundToday));
  const kept = last.rows.filter(
    ({ id, date }) => !isInWindow(date, read) && !current.has(id) && isKnown(date),
  );
  return { ...dates, rows: [...read.rows, ...kept] };
}

/** Staff who look at another month still need tonight's guests when the network goes. */
function withToday(restaurantId: string, read: StoredWindow): StoredWindow {
  const last = windowsInMemory.get(restaurantId);
  const today = restaurantNow(servicesInMemory.get(restaurantId)?.timezone ?? 'UTC').date;
  const kept = [read, last, last?.aroundToday].find((window) => window && isInWindow(today, window));
  if (!last || !kept || kept === read) return read;
  const { from, to } = read;
  return renewed(last, read, { from, to, aroundToday: { from: kept.from, to: kept.to } });
}

/** A busy month is megabytes of text. Written in one go, it would hold up its first drawing and the next taps. */
async function storeWindow(restaurantId: string, window: StoredWindow): Promise<void> {
  windowsInMemory.set(restaurantId, window);
  const { rows, ...dates } = window;
  const pieces: string[] = [];
  for (let start = 0; start < rows.length; start += ROWS_AT_ONCE) {
    await afterPaint();
    if (windowsInMemory.get(restaurantId) !== window) return;
    pieces.push(...rows.slice(start, start + ROWS_AT_ONCE).map((row) => JSON.stringify(row)));
  }
  const text = `${JSON.stringify(dates).slice(0, -1)},"rows":[${pieces.join()}]}`;
  await largeValues.setItem(storageKey(restaurantId, 'window'), text).catch(noteUnstored);
}

export const saveWindowCache = (restaurantId: string, read: StoredWindow): Promise<void> =>
  storeWindow(restaurantId, withToday(restaurantId, read));

/** Renews the nights around today, whatever dates were looked at last. */
export async function saveTonightCache(restaurantId: string, read: StoredWindow): Promise<void> {
  const last = (await loadWindowCache(restaurantId)) ?? { from: '', to: '', rows: [] };
  const { rows, ...dates } = last;
  const { from, to } = read;
  const isKnown = [dates, dates.aroundToday].some((known) => known && known.from <= from && known.to >= to);
  const kept = rows.filter(({ date }) => isInWindow(date, read));
  if (isKnown && sameJson(kept, read.rows)) return;
  await storeWindow(
    restaurantId,
    renewed(last, read, isKnown ? dates : { ...dates, aroundToday: { from, to } }),
  );
}

/** Every booking that the device knows without asking, its own changes included. */
export async function cachedRows(restaurantId: string): Promise<Booking[]> {
  await journalFor(restaurantId);
  const stored = await loadWindowCache(restaurantId);
  return overlayReservations(restaurantId, stored?.rows ?? []);
}
