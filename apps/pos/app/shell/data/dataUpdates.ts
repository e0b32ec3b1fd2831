import { getSupabaseClient } from '@/backend/client';
import { isPosOffline } from '@/backend/posConnection';
import { readWithDeadline } from '@/backend/readWithDeadline';
import type { RowChange } from '@/backend/realtimeChannel';
import { answerOf } from '@/backend/rpc';
import { watchRealtime } from '@/backend/watchRealtime';
import { errorMessage } from '@/lib/errors';
import type { Unsubscribe } from '@/lib/listeners';
import { isConnectionError } from '@/lib/posErrorMessages';
import { createStore, type ReadableStore } from '@/lib/store';
import { hasJustChangedMenu } from '@/menu/data/posItemAdmin';
import { DATA_REFRESH_TOPICS, type DataRefreshTopic, refreshData } from '@/session/data/dataRefresh';
import type { Notice } from '@/ui/notices/notice';

const POLL_MS = 60_000;
const REFRESH_LIMIT_MS = 30_000;
/** Fixed ids keep a toast in place while its text changes, and apart from those of `showNotices`. */
const FIRST_NOTICE_ID = -200;
const TITLES: Record<DataRefreshTopic, string> = {
  menu: 'Menu has been updated',
  reservations: 'Reservation schedule updated',
  campaigns: 'Campaigns updated',
};

interface PendingUpdate {
  dismissed?: boolean;
  busy?: boolean;
  error?: string;
}

const notices = createStore<Notice[]>([]);

export const dataUpdateNotices: ReadableStore<Notice[]> = notices;

async function readRevisions(restaurantId: string, stopped: AbortSignal): Promise<Map<string, number>> {
  const read = (signal: AbortSignal) =>
    answerOf(
      getSupabaseClient()
        .from('pos_data_revisions')
        .select('topic,revision')
        .eq('restaurant_id', restaurantId),
      signal,
    ).catch((error: unknown) =>
      Promise.reject(new Error(`Could not read POS updates: ${errorMessage(error)}`)),
    );
  const rows = (await readWithDeadline(read, stopped)) as { topic: string; revision: unknown }[];
  return new Map(rows.map(({ topic, revision }) => [topic, Number(revision)]));
}

/** Tells staff when the back office changes something, and leaves the moment of the reload to them. */
export function watchDataUpdates(restaurantId: string): Unsubscribe {
  const life = new AbortController();
  const seen = new Map<DataRefreshTopic, number>();
  const pending = new Map<DataRefreshTopic, PendingUpdate>();

  function noticeOf(topic: DataRefreshTopic, position: number): Notice[] {
    const update = pending.get(topic);
    if (!update || update.dismissed) return [];
    const onPress = () => void refresh(topic, update);
    return [
      {
        id: FIRST_NOTICE_ID - position,
        kind: update.error ? 'error' : 'info',
        title: update.error ? 'Could not refresh' : TITLES[topic],
        message: update.error ?? 'Refresh to see the changes.',
        actions: [{ label: update.busy ? 'Refreshing…' : 'Refresh', disabled: update.busy, onPress }],
        onDismiss: () => change(update, { dismissed: true }),
      },
    ];
  }

  function publish() {
    if (!life.signal.aborted) notices.set(DATA_REFRESH_TOPICS.flatMap(noticeOf));
  }

  function change(update: PendingUpdate, patch: PendingUpdate) {
    Object.assign(update, patch);
    publish();
  }

  async function refresh(topic: DataRefreshTopic, update: PendingUpdate) {
    if (update.busy || life.signal.aborted) return;
    change(update, { busy: true, error: undefined });
    try {
      await readWithDeadline(() => refreshData(restaurantId, topic), life.signal, REFRESH_LIMIT_MS);
      // A revision that came during the reload may not be in it, and keeps its notice.
      if (pending.get(topic) === update) pending.delete(topic);
      publish();
    } catch (failure) {
      // As an error, what the offline strip says already would hide the notice for good.
      const isPassive = isPosOffline() || isConnectionError(failure);
      const error = isPassive ? undefined : errorMessage(failure, 'Changes are pending. Try Refresh again.');
      change(update, { busy: false, dismissed: false, error });
    }
  }

  function raiseIfNewer(topic: DataRefreshTopic, revision: number) {
    if (!Number.isFinite(revision) || revision <= (seen.get(topic) ?? 0)) return;
    seen.set(topic, revision);
    // This till shows its own change already.
    if (topic === 'menu' && hasJustChangedMenu()) return;
    pending.set(topic, {});
    publish();
  }

  async function read() {
    const revisions = await readRevisions(restaurantId, life.signal);
    for (const topic of DATA_REFRESH_TOPICS) {
      const revision = revisions.get(topic) ?? 0;
      // What was there before the first read is already in the data that the screens have loaded.
      if (seen.has(topic)) raiseIfNewer(topic, revision);
      else seen.set(topic, revision);
    }
  }

  function changed({ eventType, new: row }: RowChange) {
    const topic = DATA_REFRESH_TOPICS.find((each) => each === row.topic);
    if (eventType === 'DELETE' || !topic || row.restaurant_id !== restaurantId) return;
    raiseIfNewer(topic, Number(row.revision));
  }

  const stopWatching = watchRealtime({
    name: `pos-data-updates:${restaurantId}`,
    table: 'pos_data_revisions',
    filter: `restaurant_id=eq.${restaurantId}`,
    pollMs: POLL_MS,
    refresh: read,
    changed,
  });
  return () => {
    life.abort();
    stopWatching();
    notices.set([]);
  };
}
