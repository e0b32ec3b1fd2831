import { reuseJsonSnapshot } from '@/lib/json';
import { createLatestRequest } from '@/lib/latestRequest';
import type { Unsubscribe } from '@/lib/listeners';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { showNotices } from '@/ui/notices/showNotices';
import { EMPTY_ORDER, type HeldOrder, heldOrderOf } from '../../model/heldOrder';
import type { Tab } from '../../model/tab';
import { createTabEditingLock } from '../lease/tabEditingLock';
import { createOrderCarousel } from '../orderCarousel';
import { consumeNewlyCreatedTab, getPosTabDraft } from '../tabs/posTabDrafts';
import { isTabDraftRetired, rememberSavedTabDraft } from '../tabs/tabDraftWrites';
import {
  type DeskFacts,
  type DeskState,
  type DeskTill,
  hasUnsavedEdits,
  INITIAL_FACTS,
  repriced,
} from './deskState';
import { createDraftSaver } from './draftSaver';

export type OrderDesk = ReturnType<typeof createOrderDesk>;

const leasedTabId = ({ isActive, loading, order }: DeskState) =>
  (isActive && !loading && order.tab?.id) || null;

function announceLostLease({ lease }: DeskState): undefined {
  if (!lease.lost || !lease.message) return;
  showNotices([{ kind: 'error', size: 'large', title: 'Order editing paused', message: lease.message }]);
}

/**
 * The order screen without its pixels: it holds one order, prices it, keeps its lease and saves it. The other
 * files of this folder are the things that staff can do at a desk.
 */
export function createOrderDesk(till: DeskTill) {
  const lock = createTabEditingLock({
    load: reloadDraft,
    hasUnsavedEdits: (): boolean => hasUnsavedEdits(store.get()),
  });
  const store = createStore<DeskState>({
    ...INITIAL_FACTS,
    countryCode: till.restaurant.countryCode,
    priced: repriced(INITIAL_FACTS),
    lease: lock.statusOf(null),
  });
  const saver = createDraftSaver(store, till.staff.id, (error) => update({ error }));
  /** Loads, switches and removals: whichever began last wins. */
  const loads = createLatestRequest();

  function update(change: Partial<DeskFacts>) {
    const before = store.get();
    const facts = { ...before, ...change };
    const lease = reuseJsonSnapshot(before.lease, lock.statusOf(facts.order.tab?.id ?? null));
    patchStore(store, { ...change, priced: repriced(facts, before), lease });
  }

  function changeOrder(change: Partial<HeldOrder>) {
    update({ order: { ...store.get().order, ...change } });
  }

  /** Takes in what the backend answered about a tab, unless the desk has moved on to another. */
  function changeTab(tabId: string, change: Partial<Tab>) {
    const { tab } = store.get().order;
    if (tab?.id === tabId) changeOrder({ tab: { ...tab, ...change } });
  }

  async function reloadDraft(tabId: string, signal: AbortSignal) {
    const draft = await getPosTabDraft(tabId, signal);
    const { order } = store.get();
    if (signal.aborted || isTabDraftRetired(tabId) || order.tab?.id !== tabId) return;
    rememberSavedTabDraft(tabId, draft);
    if (consumeNewlyCreatedTab(tabId)) return;
    update({ order: reuseJsonSnapshot(order, heldOrderOf(order.tab, draft)) });
  }

  /** After this the next item tapped opens a new tab. */
  function clearOrder() {
    saver.cancelAutosave();
    update({ order: EMPTY_ORDER, checkoutQuote: null, error: '', draftReady: true });
  }

  async function whileBusy<Result>(action: () => Promise<Result>): Promise<Result> {
    update({ busy: true });
    try {
      return await action();
    } finally {
      update({ busy: false });
    }
  }

  function start(): Unsubscribe {
    const stops = [
      saver.start(),
      lock.subscribe(() => update({})),
      storeEffect(
        store,
        (state) => [leasedTabId(state)],
        (state) => {
          lock.follow(leasedTabId(state));
          update({});
          return () => lock.follow(null);
        },
      ),
      storeEffect(store, ({ lease }) => [lease.lost, lease.message], announceLostLease),
    ];
    return () => {
      loads.cancel();
      for (const stop of stops) stop();
    };
  }

  return {
    till,
    state: store as ReadableStore<DeskState>,
    carousel: createOrderCarousel(till.restaurant.id),
    beginLoad: loads.begin,
    prepareSwitch: lock.prepareSwitch,
    flushTabDraft: saver.flushTabDraft,
    update,
    changeOrder,
    changeTab,
    clearOrder,
    whileBusy,
    start,
  };
}
