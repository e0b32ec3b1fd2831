import { getSupabaseClient } from '@/backend/client';
import { answerOf } from '@/backend/rpc';
import { watchRealtime } from '@/backend/watchRealtime';
import { backendNow } from '@/lib/backendTime';
import { reuseJsonSnapshot } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { createSerialQueue } from '@/lib/serialQueue';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { createTimer } from '@/lib/timer';
import { isAppActive } from '@/platform/appState';
import { onDataRefresh } from '@/session/data/dataRefresh';
import type { Campaign } from '../model/campaigns/campaign';
import { readCampaign } from './readCampaign';

const POLL_MS = 60_000;
const RETRY_MS = 3_000;
const CLOCK_TICK_MS = 15_000;

export interface CampaignsState {
  /** The last list that loaded; it stays in use while later loads fail. */
  campaigns: Campaign[];
  /** The time that every activity check uses, so campaigns start and stop without a reload. */
  now: Date;
  /** The last load succeeded. Until then a price may be wrong, and nothing is saved or charged. */
  ready: boolean;
  error: string | null;
}

export interface CampaignLoader extends ReadableStore<CampaignsState> {
  /** Keeps the state current until stopped. It can be started again. */
  start(): Unsubscribe;
}

async function fetchCampaigns(
  restaurantId: string,
  currency: string,
  signal: AbortSignal,
): Promise<Campaign[]> {
  const rows = await answerOf(
    getSupabaseClient()
      .from('marketing_campaigns')
      .select('id, configuration')
      .eq('restaurant_id', restaurantId)
      .eq('status', 'active')
      .eq('currency', currency)
      .contains('configuration', { coverage: ['pos'] })
      .order('created_at')
      .order('id'),
    signal,
  );
  return Array.isArray(rows) ? rows.flatMap((row) => readCampaign(row) ?? []) : [];
}

/** The campaigns that cover one restaurant's tills. */
export function createCampaignLoader(restaurantId: string, currency: string): CampaignLoader {
  const store = createStore<CampaignsState>({
    campaigns: [],
    now: new Date(backendNow()),
    ready: false,
    error: null,
  });

  async function load(signal: AbortSignal): Promise<void> {
    const loaded = await fetchCampaigns(restaurantId, currency, signal).catch(() => null);
    if (signal.aborted) return;
    const known = store.get().campaigns;
    patchStore(store, {
      // The same campaigns keep the same list, and so what was worked out from it.
      campaigns: reuseJsonSnapshot(known, loaded ?? known),
      now: new Date(backendNow()),
      ready: loaded !== null,
      error: loaded ? null : 'Campaigns could not refresh. Check your connection.',
    });
  }

  function start(): Unsubscribe {
    const life = new AbortController();
    patchStore(store, { now: new Date(backendNow()) });
    // A staff refresh and the watch take turns, so an older answer never replaces a newer one.
    const inTurn = createSerialQueue();
    const retry = createTimer();

    async function refresh() {
      await inTurn(() => load(life.signal));
      // Nothing is charged meanwhile, so a failed load does not wait for the poll.
      if (store.get().ready || life.signal.aborted || !isAppActive()) retry.cancel();
      else retry.start(RETRY_MS, refresh);
    }

    const stopWatching = watchRealtime({
      name: `pos-campaigns:${restaurantId}`,
      table: 'marketing_campaigns',
      filter: `restaurant_id=eq.${restaurantId}`,
      pollMs: POLL_MS,
      refresh,
    });
    const stopRefreshing = onDataRefresh(restaurantId, 'campaigns', async () => {
      await refresh();
      if (store.get().error) throw new Error('Campaigns could not refresh.');
    });
    const clock = setInterval(
      () => isAppActive() && patchStore(store, { now: new Date(backendNow()) }),
      CLOCK_TICK_MS,
    );

    return () => {
      life.abort();
      retry.cancel();
      stopWatching();
      stopRefreshing();
      clearInterval(clock);
    };
  }

  return { get: store.get, subscribe: store.subscribe, start };
}
