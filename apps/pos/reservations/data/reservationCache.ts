import { isRecord, parseJson } from '@/lib/json';
import { keyValue } from '@/platform/keyValue';
import { type Booking, parseBookings } from '../model/booking';
import type { DateWindow } from '../model/reservationTime';
import type { ReservationServiceInfo } from '../model/serviceInfo';
import { journalFor, overlayReservations } from './journal/journalRegistry';
import { storageKey } from './storageKey';

interface StoredWindow extends DateWindow {
  rows: Booking[];
}

async function read<Value>(key: string): Promise<Value | null> {
  const value = parseJson(await keyValue.getItem(key));
  return isRecord(value) ? (value as Value) : null;
}

export const loadServiceCache = (restaurantId: string) =>
  read<ReservationServiceInfo>(storageKey(restaurantId, 'service'));

export const saveServiceCache = (restaurantId: string, service: ReservationServiceInfo) =>
  keyValue.setItem(storageKey(restaurantId, 'service'), JSON.stringify(service));

/** The last window that was read online. */
export async function loadWindowCache(restaurantId: string): Promise<StoredWindow | null> {
  const stored = await read<StoredWindow>(storageKey(restaurantId, 'window'));
  return stored && { ...stored, rows: parseBookings(stored.rows) };
}

export const saveWindowCache = (restaurantId: string, window: StoredWindow) =>
  keyValue.setItem(storageKey(restaurantId, 'window'), JSON.stringify(window));

/** Every booking that the device knows without asking, its own changes included. */
export async function cachedRows(restaurantId: string): Promise<Booking[]> {
  await journalFor(restaurantId);
  const stored = await loadWindowCache(restaurantId);
  return overlayReservations(restaurantId, stored?.rows ?? []);
}
