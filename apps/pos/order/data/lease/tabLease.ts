import type { Unsubscribe } from '@/lib/listeners';
import { createStore } from '@/lib/store';
import { isTabDraftRetired } from '@/tabs/data/tabDraftWrites';
import { type LeaseState, type LoadDraft, watchLease } from './leaseWatch';

export type LeaseStatus = { state: LeaseState; editable: boolean };

/** The edit lease of a desk's tab. Only the device that holds it may change the tab. */
export function createTabLease(loadDraft: LoadDraft) {
  /** It outlives the watch, which stops whenever the lease is another desk's. */
  const state = createStore<LeaseState>('checking');

  const watch = (tabId: string): Unsubscribe => watchLease(tabId, state, loadDraft);

  function statusOf(tabId: string | null): LeaseStatus {
    const isRetired = tabId !== null && isTabDraftRetired(tabId);
    return {
      state: isRetired && state.get() === 'lost' ? 'error' : state.get(),
      editable: tabId === null || (state.get() === 'owned' && !isRetired),
    };
  }

  return { watch, statusOf, subscribe: state.subscribe };
}
