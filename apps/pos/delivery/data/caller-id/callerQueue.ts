import type { Unsubscribe } from '@/lib/listeners';
import { createStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { showScreen } from '@/session/data/navigation';
import { session } from '@/session/data/sessionStore';
import type { CallerRequest, CallerSelection } from '../../model/caller';
import { startCallerId } from './callerIdService';

/** Staff who wanted anything of the card have pressed it by then. */
const LONGEST_WAIT_MS = 5 * 60_000;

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
      const stop = startCallerId(restaurantId, (call) => {
        // A card that was left on the screen would pass for this caller's.
        const isWaiting = ({ selection, rangAt }: CallerRequest) =>
          selection || Date.now() - rangAt < LONGEST_WAIT_MS;
        queue.set([...queue.get().filter(isWaiting), { ...call, id: ++lastId, rangAt: Date.now() }]);
      });
      return () => {
        stop();
        queue.set([]);
      };
    },
  );
}
