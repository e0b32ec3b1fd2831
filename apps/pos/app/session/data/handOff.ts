import { createStore, type ReadableStore } from '@/lib/store';
import { session } from './sessionStore';

/** A request that one screen leaves for another. It waits, through locks too, until its receiver clears it. */
export interface HandOff<Request> extends ReadableStore<(Request & { restaurantId: string }) | null> {
  /** Tags the request with the selected location; `useHandOff` offers it there only. */
  leave(request: Request): void;
  clear(): void;
}

export function createHandOff<Request extends object>(): HandOff<Request> {
  const store = createStore<(Request & { restaurantId: string }) | null>(null);
  return {
    get: store.get,
    subscribe: store.subscribe,
    leave(request) {
      const location = session.get().selectedRestaurant;
      if (location) store.set({ ...request, restaurantId: location.id });
    },
    clear: () => store.set(null),
  };
}
