import { isRecord, parseJson } from '@/lib/json';
import { keyValue } from '@/platform/keyValue';
import { largeValues } from '@/platform/largeValues';
import type { Booking } from '../model/booking';
import { readBookings } from '../model/readBookings';
import { type DateWindow, isInWindow, restaurantNow } from '../model/reservationTime';
import type { ReservationServiceInfo } from '../model/serviceInfo';
import { journalFor, overlayReservations } from './journal/journalRegistry';
import { storageKey } from './storageKey';

interface StoredWindow extends DateWindow {
  rows: Booking[];
}

// What was read last counts although a full disk cannot hold it.
const servicesInMemory = new Map<string, ReservationServiceInfo>();
/** Every write starts from the window, and a busy month is megabytes to read. */
const windowsInMemory = new Map<string, StoredWindow | null>();
/** What was read last, if the window in store is another. */
const rowsOnShow = new Map<string, Booking[]>();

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

/** The last window that was read online and held today. */
export async function loadWindowCache(restaurantId: string): Promise<StoredWindow | null> {
  if (!windowsInMemory.has(restaurantId)) {
    const stored = await readWindow(restaurantId);
    // A fresh one may have come meanwhile.
    if (!windowsInMemory.has(restaurantId)) windowsInMemory.set(restaurantId, stored);
  }
  return windowsInMemory.get(restaurantId) ?? null;
}

export async function saveWindowCache(restaurantId: string, read: StoredWindow): Promise<void> {
  rowsOnShow.set(restaurantId, read.rows);
  const last = await loadWindowCache(restaurantId);
  const { date: today } = restaurantNow((await loadServiceCache(restaurantId))?.timezone ?? 'UTC');
  // Staff who look at another month still need tonight's guests when the network goes.
  if (last && isInWindow(today, last) && !isInWindow(today, read)) return;
  windowsInMemory.set(restaurantId, read);
  await largeValues.setItem(storageKey(restaurantId, 'window'), JSON.stringify(read)).catch(noteUnstored);
}

/** Every booking that the device knows without asking, its own changes included. */
export async function cachedRows(restaurantId: string): Promise<Booking[]> {
  await journalFor(restaurantId);
  const stored = await loadWindowCache(restaurantId);
  const shown = rowsOnShow.get(restaurantId) ?? [];
  return overlayReservations(restaurantId, [...(stored?.rows ?? []), ...shown]);
}
