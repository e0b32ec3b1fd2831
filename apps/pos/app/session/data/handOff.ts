import { joined } from '@/lib/listeners';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { selectedLocationId } from '../model/authState';
import { session } from './sessionStore';

type Waiting<Request> = (Request & { restaurantId: string }) | null;

/**
 * A request that one screen leaves for another of its location. It waits, through locks and work elsewhere too, until its
 * receiver clears it. Only the selected location's is answered.
 */
export interface HandOff<Request> extends ReadableStore<Waiting<Request>> {
  leave(request: Request): void;
  clear(): void;
}

export function createHandOff<Request extends object>(): HandOff<Request> {
  const byLocation = createStore<Record<string, Waiting<Request>>>({});
  const here = () => selectedLocationId(session.get()) ?? '';
  return {
    get: () => byLocation.get()[here()] ?? null,
    subscribe(listener) {
      return joined([byLocation.subscribe(listener), session.subscribe(listener)]);
    },
    leave(request) {
      const restaurantId = here();
      if (restaurantId) patchStore(byLocation, { [restaurantId]: { ...request, restaurantId } });
    },
    clear: () => patchStore(byLocation, { [here()]: null }),
  };
}
