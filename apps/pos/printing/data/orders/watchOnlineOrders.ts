import { foregroundTask } from '@/app/backend/foregroundTask';
import { isPosOffline } from '@/app/backend/posConnection';
import { loadTestMode, subscribeTestMode } from '@/app/backend/testModeStore';
import { watchRealtime } from '@/app/backend/watchRealtime';
import type { Unsubscribe } from '@/lib/listeners';
import { isConnectionError } from '@/lib/posErrorMessages';
import { createStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { ONLINE_POLL_MS, type OnlinePrinting, onlinePrintPass } from './onlinePrintPass';

const TEST_MODE_RETRY_MS = 10_000;

/** The location's test mode: null until it has been loaded, or saved on this device. */
function followTestMode(restaurantId: string, onFailure: () => void) {
  const mode = createStore<boolean | null>(null);

  function settle(isTest: boolean) {
    loading.stop();
    mode.set(isTest);
  }

  const loading = foregroundTask(async (signal) => {
    if (isPosOffline()) return;
    try {
      const isTest = await loadTestMode(restaurantId, signal);
      if (!signal.aborted) settle(isTest);
    } catch (error) {
      if (signal.aborted || isConnectionError(error)) throw error;
      onFailure();
    }
  }, TEST_MODE_RETRY_MS);
  const unsubscribe = subscribeTestMode((savedId, isTest) => {
    if (savedId === restaurantId) settle(isTest);
  });
  loading.start();

  return {
    mode,
    stop() {
      loading.stop();
      unsubscribe();
    },
  };
}

/** Prints the location's online orders as they come. Live and test orders are listed and claimed apart. */
export function watchOnlineOrders(
  restaurantId: string,
  listeners: Pick<OnlinePrinting, 'onClaimed' | 'onProblem'>,
): Unsubscribe {
  const testMode = followTestMode(restaurantId, () =>
    listeners.onProblem('Online printing: could not load test mode.'),
  );
  const stopWatching = storeEffect(
    testMode.mode,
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
  return () => {
    testMode.stop();
    stopWatching();
  };
}
