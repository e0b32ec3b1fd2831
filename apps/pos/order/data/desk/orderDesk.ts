import { isRefusal } from '@/app/backend/rpc';
import { reuseJsonSnapshot } from '@/lib/json';
import { createLatestRequest } from '@/lib/latestRequest';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { createStore, patchStore, type ReadableStore, whenState } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { VOID_FAILED } from '@/tables/data/voidTickets';
import { consumeNewlyCreatedTab, getStoredOrder } from '@/tabs/data/posTabDrafts';
import {
  DRAFT_WRITES_PAUSED,
  hasLateSave,
  isTabDraftRetired,
  matchesSavedTabDraft,
  onTabDraftNews,
  queueTabEditRequest,
  rememberSavedTabDraft,
} from '@/tabs/data/tabDraftWrites';
import { reportUnsavedDraftWith } from '@/tabs/data/unsavedDraft';
import { isSealed, type Tab } from '@/tabs/model/tab';
import { isSameDraft, type StoredOrder } from '@/tabs/model/tabDraft';
import { showLargeFailure, withdraw } from '@/ui/notices/showNotices';
import { EMPTY_ORDER, type HeldOrder, heldOrderOf, withTabDetails } from '../../model/heldOrder';
import { shownOrderOf } from '../../model/shownOrder';
import { releaseUnawaited } from '../lease/leaseCalls';
import { createTabLease } from '../lease/tabLease';
import { createOrderCarousel } from '../orderCarousel';
import {
  type DeskFacts,
  type DeskState,
  type DeskTill,
  hasUnsavedEdits,
  INITIAL_FACTS,
  orderInSight,
  ownChanges,
  refusalOf,
  repriced,
} from './deskState';
import { createDraftSaver } from './draftSaver';
import { keepOrder, tellOfUnsavedChanges } from './keptOrders';

export type OrderDesk = ReturnType<typeof createOrderDesk>;

export const UNCONFIRMED_FIRE = 'Ticket not confirmed';

/** Staff may go to another screen, or on to another order, before all of this one could be saved. */
const leasedTabId = ({ isActive, isUnsaved, loading, order }: DeskState) =>
  (((isActive && !loading) || isUnsaved) && order.tab?.id) || null;

const isReadyToLeave = ({ isUnsaved, order, lease }: DeskState) =>
  !isUnsaved || (order.tab !== null && lease.state !== 'checking');

function announceLostLease({ lease }: DeskState): undefined {
  const message = 'This order is no longer available to edit. Your local edits have been kept.';
  if (lease.state === 'lost') showLargeFailure('Order editing paused', message);
}

/**
 * The order screen without its pixels: it holds one order, prices it, keeps its lease and saves it. The other
 * files of this folder are the things that staff can do at a desk. Every lock ends it, as a power cut would.
 */
export function createOrderDesk(till: DeskTill) {
  const tabLease = createTabLease(reloadDraft);
  const priced = repriced(INITIAL_FACTS);
  const store = createStore<DeskState>({
    ...INITIAL_FACTS,
    countryCode: till.restaurant.countryCode,
    priced,
    lease: tabLease.statusOf(null),
    isUnsaved: false,
    shown: shownOrderOf(null, priced),
  });
  const saver = createDraftSaver(store, till.staff.id, (error) => update({ error }));
  /** Loads, switches and removals: whichever began last wins. */
  const loads = createLatestRequest();

  function update(change: Partial<DeskFacts>) {
    const before = store.get();
    const facts = { ...before, ...change };
    const lease = reuseJsonSnapshot(before.lease, tabLease.statusOf(facts.order.tab?.id ?? null));
    const priced = repriced(facts, before);
    const isUnsaved = hasUnsavedEdits({ ...facts, priced, lease });
    const shown = reuseJsonSnapshot(before.shown, orderInSight({ ...facts, priced }));
    // The line goes with its cause.
    const error = lease.editable && facts.error === DRAFT_WRITES_PAUSED ? '' : facts.error;
    patchStore(store, { ...change, error, priced, lease, isUnsaved, shown });
  }

  function changeOrder(change: Partial<HeldOrder>) {
    update({ order: { ...store.get().order, ...change } });
  }

  /** Takes in a newer row of the tab: it may have moved to another table, or changed its type. */
  const takeInTab = (tab: Tab) => update({ order: withTabDetails(store.get().order, tab) });

  function showStored({ tab, draft }: StoredOrder, change: Partial<DeskFacts> = {}) {
    if (isSealed(tab)) withdraw(UNCONFIRMED_FIRE);
    update({ ...change, order: reuseJsonSnapshot(store.get().order, heldOrderOf(tab, draft)) });
  }

  /** Edits that only this device has are kept, as long as nobody else is or has been at the order. */
  async function reloadDraft(tabId: string, signal: AbortSignal, isTaken: boolean) {
    if (consumeNewlyCreatedTab(tabId) && !isTaken) return;
    // In the queue, or a save that slips in while the answer is on its way would be taken back.
    const stored = await queueTabEditRequest(() => getStoredOrder(tabId, signal));
    const { tab, draft } = stored;
    const before = store.get();
    if (signal.aborted || isTabDraftRetired(tabId) || before.order.tab?.id !== tabId) return;
    const isOurs = !isTaken && !isSealed(tab) && matchesSavedTabDraft(tabId, draft);
    const { dishes, hasMore } = ownChanges(before, stored);
    rememberSavedTabDraft(tabId, draft);
    if (before.isUnsaved && isOurs) return;
    showStored(stored);
    // Its payment would save the frozen lines over those of another device.
    if (before.checkoutQuote && !isSameDraft(draft, before.priced.draft))
      update({ checkoutQuote: null, error: 'This order has changed. Check it before taking a payment.' });
    if (dishes.length > 0) update({ waitingLines: [...dishes, ...store.get().waitingLines] });
    if (hasMore) tellOfUnsavedChanges(tab);
  }

  /** Staff can leave an order that takes no more saves. */
  async function saveToLeave() {
    const { order, isUnsaved, lease } = store.get();
    // An older save may have come late, and have taken the place of the last one.
    const isInDoubt = lease.editable && order.tab !== null && hasLateSave(order.tab.id);
    if (!isUnsaved && !isInDoubt) return;
    try {
      // The first dishes wait for their tab, and that for its lease.
      if (isUnsaved) await whenState(store, isReadyToLeave);
      await saver.flushTabDraft({ skipUnchanged: !isInDoubt });
    } catch (error) {
      if (!isRefusal(error)) throw error;
      if (order.tab) tellOfUnsavedChanges(order.tab);
    }
  }

  /** After this the next item tapped opens a new tab. */
  function clearOrder() {
    saver.cancelAutosave();
    withdraw(UNCONFIRMED_FIRE, VOID_FAILED);
    update({ order: EMPTY_ORDER, checkoutQuote: null, error: '' });
  }

  /** What the dishes waited for has not come about. */
  function dropWaitingLines() {
    const { waitingLines } = store.get();
    if (waitingLines.length === 0) return;
    update({ waitingLines: [] });
    const titles = waitingLines.map(({ line }) => line.title).join(', ');
    showLargeFailure(`${titles} not added`, refusalOf(store.get()));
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
    reportUnsavedDraftWith(() => {
      const { order, priced, isUnsaved } = store.get();
      return order.tab && isUnsaved ? { tab: order.tab, draft: priced.draft } : null;
    });
    return joined([
      dropWaitingLines,
      saver.start(),
      keepOrder(till, store),
      tabLease.subscribe(() => update({})),
      onTabDraftNews(() => update({})),
      storeEffect(
        store,
        (state) => [leasedTabId(state)],
        (state) => {
          const tabId = leasedTabId(state);
          tabLease.follow(tabId);
          return () => {
            tabLease.follow(null);
            const { order, loading } = store.get();
            // Staff have gone to another screen or locked the till: a colleague need not wait for the lease to lapse.
            if (tabId && tabId === order.tab?.id && !loading)
              releaseUnawaited(tabId, () => !hasUnsavedEdits(store.get()));
          };
        },
      ),
      storeEffect(store, ({ lease }) => [lease.state === 'lost'], announceLostLease),
      loads.cancel,
    ]);
  }

  return {
    till,
    state: store as ReadableStore<DeskState>,
    carousel: createOrderCarousel(till.restaurant.id, takeInTab),
    beginLoad: loads.begin,
    prepareSwitch: tabLease.prepareSwitch,
    flushTabDraft: saver.flushTabDraft,
    saveToLeave,
    update,
    changeOrder,
    showStored,
    takeInTab,
    clearOrder,
    dropWaitingLines,
    whileBusy,
    start,
  };
}
