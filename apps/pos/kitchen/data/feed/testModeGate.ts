import { keepTrying } from '@/app/backend/keepTrying';
import { checkPosConnection } from '@/app/backend/posConnection';
import { loadTestMode, subscribeTestMode } from '@/app/backend/testModeStore';
import type { Unsubscribe } from '@/lib/listeners';
import { isConnectionError } from '@/lib/posErrorMessages';
import { patchStore } from '@/lib/store';
import type { FeedStore } from './feedState';

/** Finds out which mode's orders to show, trying until it knows. A guess could hide real orders. */
export function followTestMode(restaurantId: string, store: FeedStore): Unsubscribe {
  const loading = new AbortController();
  const stopFollowingSaves = subscribeTestMode((savedId, isTest) => {
    if (savedId !== restaurantId) return;
    loading.abort();
    patchStore(store, { feed: null, isTest });
  });

  async function load() {
    const isTest = await loadTestMode(restaurantId, loading.signal);
    patchStore(store, { isTest, error: '' });
  }
  keepTrying(load, loading.signal, (error) => {
    if (isConnectionError(error)) checkPosConnection();
    else patchStore(store, { error: 'Could not load test mode.' });
  });

  return () => {
    loading.abort();
    stopFollowingSaves();
  };
}
