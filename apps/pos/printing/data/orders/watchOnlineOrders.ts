import { followTestMode } from '@/backend/testModeStore';
import { watchRealtime } from '@/backend/watchRealtime';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { createStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { ONLINE_POLL_MS, type OnlinePrinting, onlinePrintPass } from './onlinePrintPass';

/** Prints the location's online orders as they come. Live and test orders are listed and claimed apart. */
export function watchOnlineOrders(
  restaurantId: string,
  listeners: Pick<OnlinePrinting, 'onClaimed' | 'onProblem'>,
): Unsubscribe {
  // A guess could claim real orders as test orders.
  const testMode = createStore<boolean | null>(null);
  const stopWatching = storeEffect(
    testMode,
    (isTest) => [isTest],
    (isTest, signal) => {
      if (isTest === null) return;
      const printing = { restaurantId, isTest, signal, ...listeners };
      return watchRealtime({
        name: `online-receipts:${restaurantId}:${isTest}`,
        table: 'orders',
        filter: `restaurant_id=eq.${restaurantId}`,
        pollMs: ONLINE_POLL_MS,
        refresh: () => onlinePrintPass(printing),
      });
    },
  );
  const stopFollowing = followTestMode(restaurantId, testMode.set, () =>
    listeners.onProblem('Online printing: could not load test mode.'),
  );
  return joined([stopFollowing, stopWatching]);
}
