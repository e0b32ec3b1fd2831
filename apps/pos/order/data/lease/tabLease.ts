import { readWithDeadline } from '@/app/backend/readWithDeadline';
import type { Unsubscribe } from '@/lib/listeners';
import { createStore } from '@/lib/store';
import { consumeNewlyCreatedTab, getStoredOrder } from '@/tabs/data/posTabDrafts';
import {
  isTabDraftRetired,
  queueTabEditRequest,
  rememberSavedTabDraft,
  resumeTabDraftWrites,
} from '@/tabs/data/tabDraftWrites';
import type { StoredOrder } from '@/tabs/model/tabDraft';
import { claimLease, releaseLease } from './leaseCalls';
import {
  type EarlierClaim,
  type LeaseRecord,
  type LeaseState,
  type LoadDraft,
  watchLease,
} from './leaseWatch';

export type LeaseStatus = { state: LeaseState; editable: boolean };

const newRecord = (tabId: string | null): LeaseRecord => ({ tabId, state: 'checking' });

function assertAvailable(tabId: string, signal: AbortSignal) {
  if (signal.aborted || isTabDraftRetired(tabId)) throw new Error('This order is no longer available.');
}

/** The edit lease of whichever tab the order screen shows. Only the device that holds it may change the tab. */
export function createTabLease(loadDraft: LoadDraft) {
  const record = createStore(newRecord(null));
  let watched: { tabId: string; stop: Unsubscribe } | null = null;
  let handOff: (EarlierClaim & { tabId: string }) | null = null;

  /** Looks after this tab's lease from now on, or after none. */
  function follow(tabId: string | null) {
    if (tabId === (watched?.tabId ?? null)) return;
    const previous = watched;
    const next = tabId === null ? null : { tabId, stop: () => {} };
    // Noted first: starting and stopping both publish, and a listener may come back here.
    watched = next;
    previous?.stop();
    if (!next) return;
    const earlierClaim = handOff?.tabId === tabId ? handOff : undefined;
    handOff = null;
    if (record.get().tabId !== tabId) record.set(newRecord(tabId));
    next.stop = watchLease(next.tabId, record, loadDraft, earlierClaim);
  }

  function statusOf(tabId: string | null): LeaseStatus {
    const { state } = record.get().tabId === tabId ? record.get() : newRecord(tabId);
    const isRetired = tabId !== null && isTabDraftRetired(tabId);
    return {
      state: isRetired && state === 'lost' ? 'error' : state,
      editable: tabId === null || (state === 'owned' && !isRetired),
    };
  }

  /** Claims the tab that the screen is about to show and reads its draft, so that it opens ready to edit. */
  async function prepareSwitch(
    tabId: string,
    wanted: AbortSignal,
  ): Promise<StoredOrder & { granted: boolean }> {
    const { granted, tab, draft } = await readWithDeadline(
      (signal) =>
        queueTabEditRequest(async () => {
          assertAvailable(tabId, signal);
          const granted = await claimLease(tabId, { renewOnly: false });
          // Staff have gone on meanwhile, and another till need not wait until it lapses.
          if (granted && signal.aborted && watched?.tabId !== tabId) await releaseLease(tabId);
          return { granted, ...(await getStoredOrder(tabId, signal)) };
        }),
      wanted,
    );
    assertAvailable(tabId, wanted);
    rememberSavedTabDraft(tabId, draft);
    consumeNewlyCreatedTab(tabId);
    if (granted) resumeTabDraftWrites(tabId);
    handOff = { tabId, at: Date.now(), granted };
    record.set(newRecord(tabId));
    return { granted, tab, draft };
  }

  return { follow, statusOf, prepareSwitch, subscribe: record.subscribe };
}
