import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { watchRealtime } from '@/app/backend/watchRealtime';
import { errorMessage } from '@/lib/errors';
import type { Unsubscribe } from '@/lib/listeners';
import { withRerun } from '@/lib/singleFlight';
import { patchStore, type Store } from '@/lib/store';
import { isTabDraftRetired } from '@/tabs/data/tabDraftWrites';
import type { LeaseRecord, LeaseState, ShownDraft } from './leaseWatch';
import { isBusyElsewhere, OCCUPANCY_TABLE } from './tabOccupancy';

/** A lease that runs out causes no event. */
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

  const look = withRerun(async () => {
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
  });

  const stops = [
    {
      name: `order-aside:${tabId}`,
      table: OCCUPANCY_TABLE,
      filter: `tab_id=eq.${tabId}`,
      pollMs: LOOK_EVERY_MS,
    },
    { name: `order-aside-draft:${tabId}`, table: 'tabs', filter: `id=eq.${tabId}`, pollMs: null },
  ].map((source) => watchRealtime({ ...source, refresh: look }));
  return () => {
    life.abort();
    for (const stop of stops) stop();
    publish('checking');
  };
}
