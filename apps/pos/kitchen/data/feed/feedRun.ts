import { onPosReconnect } from '@/backend/posConnection';
import type { RowChange } from '@/backend/realtimeChannel';
import { watchRealtime } from '@/backend/watchRealtime';
import { patchStore } from '@/lib/store';
import { onAppStateChange } from '@/platform/appState';
import { patchFeed } from '../../model/feedUpdates';
import { createFeedReader, type FeedSource } from './feedReader';

export type FeedRun = ReturnType<typeof startFeedRun>;

/**
 * Keeps the feed current: single orders as they change, and the index after every gap. While changes cannot be heard, each
 * attempt to listen again reads the index, so that no order stays unseen.
 */
export function startFeedRun(source: FeedSource) {
  const { restaurantId, isTest, store } = source;
  let isLive = false;
  const reader = createFeedReader(source);

  function changed({ eventType, new: row, old }: RowChange) {
    const id = row.id ?? old.id;
    // A round that guests order at the table can change several orders at once.
    if (row.qr_round_id || old.qr_round_id || !id) return reader.wantIndex();
    if (typeof row.is_test === 'boolean' && row.is_test !== isTest) return;

    const { feed } = store.get();
    if (feed && eventType !== 'DELETE' && !source.pendingIds().has(String(id))) {
      patchStore(store, { feed: patchFeed(feed, row) });
    }
    reader.wantOrder(String(id));
  }

  function connected(live: boolean) {
    const wasLive = isLive;
    isLive = live;
    if (live === wasLive) return;
    if (live) reader.recover();
    else patchStore(store, { connectionReady: false });
  }

  patchStore(store, { connectionReady: false });
  const subscriptions = [
    onPosReconnect(reader.recover),
    watchRealtime({
      name: `kds:${restaurantId}:${isTest}`,
      table: 'orders',
      filter: `restaurant_id=eq.${restaurantId}`,
      // The hosted service can lose changes without a word, and none tells of an order that is merely too old.
      pollMs: 60_000,
      refresh: reader.wantIndex,
      changed,
      connected,
    }),
    onAppStateChange((active) => (active ? reader.wantIndex() : reader.pause())),
  ];

  return {
    wantShownDetails: reader.wantShownDetails,
    stop() {
      reader.stop();
      for (const unsubscribe of subscriptions) unsubscribe();
      patchStore(store, { connectionReady: false, error: '' });
    },
  };
}
