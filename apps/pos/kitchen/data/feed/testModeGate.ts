import { checkPosConnection, onPosReconnect } from '@/app/backend/posConnection';
import { loadTestMode, subscribeTestMode } from '@/app/backend/testModeStore';
import type { Unsubscribe } from '@/lib/listeners';
import { isConnectionError } from '@/lib/posErrorMessages';
import { singleFlight } from '@/lib/singleFlight';
import { patchStore } from '@/lib/store';
import { createTimer } from '@/lib/timer';
import type { FeedStore } from './feedState';

const RETRY_MS = 5_000;

/** Finds out which mode's orders to show, trying until it knows. A guess could hide real orders. */
export function followTestMode(restaurantId: string, store: FeedStore): Unsubscribe {
  const retry = createTimer();
  let isSettled = false;

  function settle() {
    isSettled = true;
    retry.cancel();
  }

  const load = singleFlight(async (): Promise<void> => {
    if (isSettled) return;
    retry.cancel();
    try {
      const isTest = await loadTestMode(restaurantId);
      if (isSettled) return;
      settle();
      patchStore(store, { isTest, error: '' });
    } catch (error) {
      if (isSettled) return;
      if (isConnectionError(error)) checkPosConnection();
      else patchStore(store, { error: 'Could not load test mode.' });
      retry.start(RETRY_MS, load);
    }
  });

  const stopFollowingSaves = subscribeTestMode((savedId, isTest) => {
    if (savedId !== restaurantId) return;
    settle();
    patchStore(store, { feed: null, isTest });
  });
  const stopFollowingConnection = onPosReconnect(load);
  void load();

  return () => {
    settle();
    stopFollowingSaves();
    stopFollowingConnection();
  };
}
