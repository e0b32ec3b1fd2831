import { foregroundTask } from '@/app/backend/foregroundTask';
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { errorMessage } from '@/lib/errors';
import { hasPassed } from '@/lib/hasPassed';
import type { Unsubscribe } from '@/lib/listeners';
import { patchStore, type Store } from '@/lib/store';
import { isTabDraftRetired } from '@/tabs/data/tabDraftWrites';
import type { LeaseRecord, LeaseState, ShownDraft } from './leaseWatch';
import { isBusyElsewhere } from './tabOccupancy';

const LOOK_EVERY_MS = 2_000;
/** Nobody is waiting for it. */
const LOOK_AT_FREE_EVERY_MS = 10_000;

/** Shows an order as the backend has it, and leaves its lease to whoever wants to work on it. */
export function watchAside(
  restaurantId: string,
  tabId: string,
  record: Store<LeaseRecord>,
  shown: ShownDraft,
): Unsubscribe {
  let seenFreeAt: number | null = null;
  const publish = (state: LeaseState, message: string | null = null) =>
    record.get().tabId === tabId && patchStore(record, { state, message });

  async function look(life: AbortSignal) {
    if (isTabDraftRetired(tabId)) return;
    if (seenFreeAt !== null && !hasPassed(seenFreeAt, LOOK_AT_FREE_EVERY_MS)) return;
    try {
      const isBusy = await readWithDeadline((signal) => isBusyElsewhere(restaurantId, tabId, signal), life);
      await readWithDeadline((signal) => shown.load(tabId, signal), life);
      if (life.aborted) return;
      seenFreeAt = isBusy ? null : Date.now();
      publish(isBusy ? 'locked' : 'free');
    } catch (error) {
      if (!life.aborted && seenFreeAt === null)
        publish('error', errorMessage(error, 'Could not confirm the tab editing lock.'));
      throw error;
    }
  }

  const looking = foregroundTask(look, LOOK_EVERY_MS);
  looking.start();
  return () => {
    looking.stop();
    publish('checking');
  };
}
