import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { watchRealtime } from '@/app/backend/watchRealtime';
import { errorMessage } from '@/lib/errors';
import type { Unsubscribe } from '@/lib/listeners';
import { patchStore, type Store } from '@/lib/store';
import { isTabDraftRetired } from '@/tabs/data/tabDraftWrites';
import type { LeaseRecord, LeaseState, ShownDraft } from './leaseWatch';
import { isBusyElsewhere, OCCUPANCY_TABLE } from './tabOccupancy';

/** For what is not heard of: a lease that runs out, and changes while another device works on the order. */
const LOOK_EVERY_MS = 5_000;

/** Shows an order as the backend has it, and leaves its lease to whoever wants to work on it. */
export function watchAside(
  restaurantId: string,
  tabId: string,
  record: Store<LeaseRecord>,
  shown: ShownDraft,
): Unsubscribe {
  const life = new AbortController();
  const publish = (state: LeaseState, message: string | null = null) =>
    record.get().tabId === tabId && patchStore(record, { state, message });

  async function look() {
    if (isTabDraftRetired(tabId)) return;
    try {
      const isBusy = await readWithDeadline(
        (signal) => isBusyElsewhere(restaurantId, tabId, signal),
        life.signal,
      );
      await readWithDeadline((signal) => shown.load(tabId, signal), life.signal);
      if (!life.signal.aborted) publish(isBusy ? 'locked' : 'free');
    } catch (error) {
      if (!life.signal.aborted && record.get().state !== 'free')
        publish('error', errorMessage(error, 'Could not confirm the tab editing lock.'));
      throw error;
    }
  }

  const stopWatching = watchRealtime({
    name: `order-aside:${tabId}`,
    table: OCCUPANCY_TABLE,
    filter: `tab_id=eq.${tabId}`,
    pollMs: LOOK_EVERY_MS,
    refresh: look,
  });
  return () => {
    life.abort();
    stopWatching();
    publish('checking');
  };
}
