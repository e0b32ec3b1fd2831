import { showScreen } from '@/app/session/data/navigation';
import { session } from '@/app/session/data/sessionStore';
import type { Unsubscribe } from '@/lib/listeners';
import { createStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import type { CallerRequest, CallerSelection } from '../../model/caller';
import { startCallerId } from './callerIdService';

const queue = createStore<CallerRequest[]>([]);
let lastId = 0;

/** The calls that wait, oldest first. Only the first is acted on. */
export const callerQueue: ReadableStore<CallerRequest[]> = queue;

export function closeCaller(id: number): void {
  queue.update((callers) => callers.filter((caller) => caller.id !== id));
}

/** Hands the call to the order screen, which opens the tab or the booking. */
export function chooseForCaller(id: number, selection: CallerSelection): void {
  queue.update((callers) => callers.map((caller) => (caller.id === id ? { ...caller, selection } : caller)));
  showScreen('restaurant');
}

/** Queues a location's calls. Nobody inherits those of the staff member before them. */
export function watchCallers(restaurantId: string): Unsubscribe {
  return storeEffect(
    session,
    ({ activeStaff }) => [activeStaff?.id],
    ({ activeStaff }) => {
      if (!activeStaff) return undefined;
      const stop = startCallerId(restaurantId, (call) =>
        queue.set([...queue.get(), { ...call, id: ++lastId }]),
      );
      return () => {
        stop();
        queue.set([]);
      };
    },
  );
}
