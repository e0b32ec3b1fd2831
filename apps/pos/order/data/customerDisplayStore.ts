import { createListeners } from '@/lib/listeners';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import type { ShownOrder } from '../model/shownOrder';

export type CustomerDisplayOrder = ShownOrder & { restaurantId: string };

export type CustomerDisplaySnapshot = {
  restaurantId: string | null;
  /** A data URL. */
  logo: string | null;
  order: CustomerDisplayOrder | null;
};

const snapshot = createStore<CustomerDisplaySnapshot>({ restaurantId: null, logo: null, order: null });
const errors = createListeners<[message: string]>();
let owner: object | null = null;

/** All that the two screens share: they run in one script runtime. */
export const customerDisplaySnapshot: ReadableStore<CustomerDisplaySnapshot> = snapshot;

export function publishCustomerTab(token: object, order: CustomerDisplayOrder | null): void {
  owner = token;
  patchStore(snapshot, { order });
}

/** Takes down only what was published under this token. */
export function clearCustomerTab(token: object): void {
  if (owner !== token) return;
  owner = null;
  patchStore(snapshot, { order: null });
}

export function setCustomerRestaurant(restaurantId: string | null): void {
  patchStore(snapshot, { restaurantId, logo: null });
}

export function setCustomerLogo(restaurantId: string, logo: string | null): void {
  if (snapshot.get().restaurantId === restaurantId) patchStore(snapshot, { logo });
}

export const reportCustomerDisplayError = errors.emit;
export const subscribeCustomerDisplayErrors = errors.add;
