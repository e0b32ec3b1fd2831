import { joined } from '@/lib/listeners';
import { createStore, type ReadableStore } from '@/lib/store';
import { selectedLocationId } from '../model/authState';
import { session } from './sessionStore';

type Waiting<Request> = (Request & { restaurantId: string }) | null;

/**
 * A request that one screen leaves for another of its location. It waits, through locks too, until its receiver clears it,
 * and is offered at its own location only.
 */
export interface HandOff<Request> extends ReadableStore<Waiting<Request>> {
  leave(request: Request): void;
  clear(): void;
}

export function createHandOff<Request extends object>(): HandOff<Request> {
  const waiting = createStore<Waiting<Request>>(null);
  const here = () => selectedLocationId(session.get());
  return {
    get() {
      const request = waiting.get();
      return request?.restaurantId === here() ? request : null;
    },
    subscribe: (listener) => joined([waiting.subscribe(listener), session.subscribe(listener)]),
    leave(request) {
      const restaurantId = here();
      if (restaurantId) waiting.set({ ...request, restaurantId });
    },
    clear: () => waiting.set(null),
  };
}
