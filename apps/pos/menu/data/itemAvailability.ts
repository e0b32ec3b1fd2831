import { getSupabaseClient } from '@/backend/client';
import { readInPages } from '@/backend/readInPages';
import type { RowChange } from '@/backend/realtimeChannel';
import { answerOf } from '@/backend/rpc';
import { watchRealtime } from '@/backend/watchRealtime';
import type { Unsubscribe } from '@/lib/listeners';
import { withRerun } from '@/lib/singleFlight';
import { createTimer } from '@/lib/timer';
import { isAppActive } from '@/platform/appState';
import type { ItemStatus, MenuSnapshot } from '../model/menuSnapshot';
import type { LiveMenu } from './liveMenu';
import { updatePosItemAvailability } from './posItemAdmin';

const RETRY_MS = 10_000;
const STATUSES: unknown[] = ['active', 'disabled', 'out_of_stock'] satisfies ItemStatus[];

type Statuses = ReadonlyMap<string, ItemStatus>;

function withStatuses(snapshot: MenuSnapshot, statuses: Statuses): MenuSnapshot {
  const items = snapshot.items.map((item) => {
    const status = statuses.get(item.id) ?? item.status;
    return status === item.status ? item : { ...item, status };
  });
  return items.some((item, index) => item !== snapshot.items[index]) ? { ...snapshot, items } : snapshot;
}

async function readStatuses(itemIds: readonly string[], signal: AbortSignal): Promise<Statuses> {
  const rows = await readInPages(itemIds, async (ids) => {
    const page = getSupabaseClient().from('items').select('id,status').in('id', ids);
    return (await answerOf(page, signal)) as { id: string; status: ItemStatus }[];
  });
  return new Map(rows.map(({ id, status }) => [id, status]));
}

/** Keeps the menu's items in and out of stock as other devices and the back office change them. */
export function createItemAvailability(menu: LiveMenu) {
  /** Rises with every change heard or made, so that a read that overlapped one is repeated, not believed. */
  let changeCount = 0;
  let isStaffChanging = false;
  let refreshAvailability: (() => Promise<void>) | null = null;

  const apply = (statuses: Statuses) => menu.patch((snapshot) => withStatuses(snapshot, statuses));

  function watch(itemIds: readonly string[]): Unsubscribe {
    const life = new AbortController();
    const retry = createTimer();
    const isListening = () => !life.signal.aborted && isAppActive();

    const refresh: () => Promise<void> = withRerun(async () => {
      if (!isListening() || isStaffChanging) return;
      const countBefore = changeCount;
      const statuses = await readStatuses(itemIds, life.signal).catch(() => null);
      if (life.signal.aborted) return;
      // There is no poll to make up for it.
      if (!statuses) return retry.start(RETRY_MS, refresh);
      if (changeCount === countBefore) apply(statuses);
      else void refresh();
    });

    function changed({ eventType, new: row, old }: RowChange) {
      const { id, status } = eventType === 'DELETE' ? { id: old.id, status: 'disabled' } : row;
      if (!isListening() || typeof id !== 'string' || !itemIds.includes(id) || !STATUSES.includes(status))
        return;
      changeCount += 1;
      if (!isStaffChanging) apply(new Map([[id, status as ItemStatus]]));
    }

    refreshAvailability = refresh;
    const stopWatching = watchRealtime({
      name: `item-availability:${menu.restaurantId}`,
      table: 'items',
      pollMs: null,
      refresh,
      changed,
    });
    // A menu takes several requests to fetch, and may be older than a change that was heard meanwhile.
    const stopRechecking = menu.onReload(refresh);
    return () => {
      life.abort();
      retry.cancel();
      refreshAvailability = null;
      stopWatching();
      stopRechecking();
    };
  }

  /** What is heard meanwhile is held back, and caught up with afterwards. */
  async function toggleItemAvailability(item: { id: string; status: ItemStatus }): Promise<void> {
    const status = item.status === 'out_of_stock' ? 'active' : 'out_of_stock';
    isStaffChanging = true;
    changeCount += 1;
    try {
      await updatePosItemAvailability(menu.restaurantId, item.id, status);
      apply(new Map([[item.id, status]]));
    } finally {
      isStaffChanging = false;
      changeCount += 1;
      void refreshAvailability?.();
    }
  }

  return { watch, toggleItemAvailability };
}
