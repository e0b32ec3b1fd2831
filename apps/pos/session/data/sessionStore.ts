import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import type { Restaurant } from '../model/account';
import { type AuthState, INITIAL_AUTH_STATE } from '../model/authState';
import type { PosRegister } from '../model/register';

const store = createStore(INITIAL_AUTH_STATE);

/** Who is signed in, where, at which register. Views read it with `useAuth`. */
export const session: ReadableStore<AuthState> = store;

/** For the session's own actions; features only read. */
export function patchSession(patch: Partial<AuthState>): void {
  patchStore(store, patch);
}

export function requireLocation(): Restaurant {
  const { selectedRestaurant } = store.get();
  if (!selectedRestaurant) throw new Error('Select a location first.');
  return selectedRestaurant;
}

export function requireRegister(deviceName = ''): PosRegister {
  requireLocation();
  const { activeRegister } = store.get();
  if (!activeRegister) throw new Error(`Assigning ${deviceName || 'this device'}.`);
  return activeRegister;
}

/** Asked after every wait: an answer for a location that the device has left must change nothing. */
export function isStillAt(restaurantId: string): boolean {
  return store.get().selectedRestaurant?.id === restaurantId;
}
