import { type AdminAccount, type AdminContext, isDelegate, type Restaurant } from './account';

/** What the device remembers from earlier sign-ins. */
export interface StoredSetup {
  selectedRestaurantId: string | null;
  /** Trimmed; empty when the device was never named. */
  deviceName: string;
  /** Where the device was given its name. */
  namedAtRestaurantId: string | null;
}

export function restoredLocation(
  { admin, restaurants }: AdminContext,
  storedId: string | null,
  askForLocation: boolean,
): Restaurant | null {
  const stored = restaurants.find(({ id }) => id === storedId) ?? null;
  if (isDelegate(admin)) return askForLocation ? null : stored;
  return stored ?? (restaurants.length === 1 ? (restaurants[0] ?? null) : null);
}

export function deviceNameFor(admin: AdminAccount | null, storedName: string): string {
  return storedName || (isDelegate(admin) ? 'Support POS' : '');
}

/** Owners name the device anew at each location; for a delegate any name will do. */
export function isSetUpAt(
  restaurant: Restaurant | null,
  admin: AdminAccount | null,
  { deviceName, namedAtRestaurantId }: Omit<StoredSetup, 'selectedRestaurantId'>,
): boolean {
  if (!restaurant || !deviceName) return false;
  return isDelegate(admin) || namedAtRestaurantId === restaurant.id;
}
