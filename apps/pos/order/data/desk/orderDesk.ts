import { reuseJsonSnapshot } from '@/lib/json';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import type { LiveMenu } from '@/menu/data/liveMenu';
import { VOID_FAILED } from '@/tables/data/voidTickets';
import { consumeNewlyCreatedTab, getStoredOrder } from '@/tabs/data/posTabDrafts';
import {
  DRAFT_WRITES_PAUSED,
  fireNoticeOf,
  isTabDraftRetired,
  matchesSavedTabDraft,
  onTabDraftNews,
  rememberSavedTabDraft,
  retireTabDraft,
} from '@/tabs/data/tabDraftWrites';
import { isSealed, isTableTicket, type Tab } from '@/tabs/model/tab';
import { isSameDraft, type StoredOrder, type TabDraft } from '@/tabs/model/tabDraft';
import { posTabTitle } from '@/tabs/model/tabTitles';
import { showLargeFailure, withdraw } from '@/ui/notices/showNotices';
import { EMPTY_ORDER, type HeldOrder, heldOrderOf, withTabDetails } from '../../model/heldOrder';
import { shownOrderOf } from '../../model/shownOrder';
import { releaseTabEditingLock } from '../lease/leaseCalls';
import { createTabLease } from '../lease/tabLease';
import type { OrderCarousel } from '../orderCarousel';
import {
  type Changes,
  type DeskFacts,
  type DeskState,
  type DeskTill,
  hasUnsavedEdits,
  hasWork,
  INITIAL_FACTS,
  orderInSight,
  ownChanges,
  refusalOf,
  repriced,
} from './deskState';
import { createDraftSaver } from './draftSaver';
import { tellOfArrival, tellOfLostChanges, tellOfMissing, tellOfUnsavedChanges } from './lostChanges';
import { hasNewDish, seekNewDishes } from './newDishes';

export type OrderDesk = {
  /** With whoever is at the desk, or was last. */
  till: DeskTill;
  neighbours: Neighbours;
  state: ReadableStore<DeskState>;
  flushTabDraft(options?: { skipUnchanged?: boolean }): Promise<void>;
  update(change: Partial<DeskFacts>): void;
  changeOrder(change: Partial<HeldOrder>): void;
  showStored(stored: StoredOrder, change?: Partial<DeskFacts>): void;
  /** Takes in a newer row of the tab: it may have moved to another table, or changed its type. */
  takeInTab(tab: Tab): void;
  /** With its order, which has been sent off or is out of staff's hands: the desk saves and claims nothing more. */
  end(): void;
  /** The same, found out late: staff are told of what is lost, or that their fire had arrived after all. */
  endLate(ending?: Ending): void;
  dropWaitingLines(reason?: string): void;
  whileBusy<Result>(action: () => Promise<Result>): Promise<Result>;
  start(): Unsubscribe;
};

export const DRAFT_UNAVAILABLE =
  'This draft is no longer available. It may already have been submitted or sent for payment.';

/** What is known of an order's end: what staff had changed since, why that was refused, and whether it was sent off. */
type Ending = { changes?: Changes; refusal?: string; wasSent?: boolean };

/** The till's other desks, and what it has for all of them. */
type Neighbours = {
  menu: LiveMenu;
  carousel: OrderCarousel;
  openOrder(tab: Tab, preview?: TabDraft): OrderDesk;
  showNext(desk: OrderDesk, order?: HeldOrder): void;
  end(desk: OrderDesk): void;
};

/** Nobody keeps a colleague from an order that is stored and out of sight. */
const leasedTabId = (state: DeskState) =>
  (state.hasTurn && (state.isActive || hasWork(state)) && state.order.tab?.id) || null;

/**
 * The order screen without its pixels, for one order: it prices it, keeps its lease and saves it. The other files of this
 * folder are the things that staff can do at a desk.
 */
export function createOrderDesk(till: DeskTill, neighbours: Neighbours): OrderDesk {
  const tabLease = createTabLease(reloadDraft);
  const priced = repriced(INITIAL_FACTS);
  const store = createStore<DeskState>({
    ...INITIAL_FACTS,
    countryCode: till.restaurant.countryCode,
    priced,
    lease: tabLease.statusOf(null),
    isUnsaved: false,
    hasNewDish: false,
    shown: shownOrderOf(null, priced),
  });
  const saver = createDraftSaver(
    store,
    () => desk.till.staff.id,
    (error, isRefused) => {
      update({ error });
      if (isRefused && !store.get().isCurrent) endLate({ refusal: error });
    },
  );

  function update(change: Partial<DeskFacts>) {
    const before = store.get();
    const facts = { ...before, ...change };
    const leased = tabLease.statusOf(facts.order.tab?.id ?? null);
    // Nothing is sent off while a dish waits to hear whether it belongs to it.
    const editable = leased.editable && !(facts.isBeingChecked && facts.waitingLines.length > 0);
    const lease = reuseJsonSnapshot(before.lease, { ...leased, editable });
    const priced = repriced(facts, before);
    const isUnsaved = hasUnsavedEdits({ ...facts, priced, lease });
    const shown = reuseJsonSnapshot(before.shown, orderInSight({ ...facts, priced }));
    // The line goes with its cause.
    const error = lease.editable && facts.error === DRAFT_WRITES_PAUSED ? '' : facts.error;
    patchStore(store, { ...change, error, priced, lease, isUnsaved, hasNewDish: hasNewDish(facts), shown });
  }

  function changeOrder(change: Partial<HeldOrder>) {
    update({ order: { ...store.get().order, ...change } });
  }

  const takeInTab = (tab: Tab) => update({ order: withTabDetails(store.get().order, tab) });

  function showStored({ tab, draft }: StoredOrder, change: Partial<DeskFacts> = {}) {
    if (isSealed(tab)) withdraw(fireNoticeOf(tab.id));
    update({ ...change, order: reuseJsonSnapshot(store.get().order, heldOrderOf(tab, draft)) });
  }

  /** Edits that only this device has are kept, as long as nobody else is or has been at the order. */
  async function reloadDraft(tabId: string, signal: AbortSignal, isTaken: boolean) {
    if (consumeNewlyCreatedTab(tabId) && !isTaken) return update({ loading: false });
    const stored = await getStoredOrder(tabId, signal);
    const { tab, draft } = stored;
    const before = store.get();
    if (signal.aborted || isTabDraftRetired(tabId)) return;
    const isOurs = !isTaken && !isSealed(tab) && matchesSavedTabDraft(tabId, draft);
    const changes = ownChanges(before, draft);
    if (tab.status !== 'open' && (before.loading || !before.isCurrent)) {
      endLate({ changes, wasSent: tab.status === 'closed' });
      return retireTabDraft(tabId);
    }
    rememberSavedTabDraft(tabId, draft);
    // It may be delivered to another address by now, or served at a table.
    if (before.isUnsaved && isOurs) return takeInTab(tab);
    const waiting = changes.dishes.map((line) => ({ line, mergeable: true }));
    showStored(stored, { loading: false, waitingLines: [...waiting, ...before.waitingLines] });
    // Its payment would save the frozen lines over those of another device, or charge the fee of an old address.
    const isAsCharged =
      isSameDraft(draft, before.priced.draft) && tab.totalAmount === before.priced.totalAmountMinor;
    if (before.checkoutPrices && !isAsCharged)
      update({ checkoutPrices: null, error: 'This order has changed. Check it before taking a payment.' });
    if (changes.hasMore) tellOfUnsavedChanges(tab);
    if (isTaken && before.isCurrent && before.lease.state === 'taken') dropWaitingLines();
  }

  function endLate({ changes = ownChanges(store.get()), refusal, wasSent }: Ending = {}) {
    saver.cancelAutosave();
    const { order, waitingLines, unconfirmed } = store.get();
    const { tab } = order;
    // What a table's guests order too late for their ticket is no takeaway.
    if (tab && isTableTicket(tab))
      update({ waitingLines: waitingLines.map((waiting) => ({ ...waiting, isForNext: false })) });
    neighbours.end(desk);
    // A payment has a notice of its own.
    if (wasSent && unconfirmed === 'fire') tellOfArrival();
    if (tab) {
      withdraw(fireNoticeOf(tab.id), VOID_FAILED);
      const tooLate = store.get().waitingLines.map(({ line }) => line);
      tellOfLostChanges(tab, { ...changes, dishes: [...changes.dishes, ...tooLate] }, refusal);
    }
    // A late answer or a second press finds nothing here.
    update({ order: EMPTY_ORDER, waitingLines: [], checkoutPrices: null, unconfirmed: null });
  }

  function followLostLease({ lease, isCurrent }: DeskState): undefined {
    if (lease.state !== 'lost') return;
    const message = 'This order is no longer available to edit. Your local edits have been kept.';
    if (isCurrent) showLargeFailure('Order editing paused', message);
    else endLate();
  }

  /** What the dishes waited for has not come about. */
  function dropWaitingLines(reason = refusalOf(store.get())) {
    const { waitingLines, order, isActive } = store.get();
    update({ waitingLines: [] });
    const isElsewhere = !isActive && order.tab;
    tellOfMissing(
      waitingLines.map(({ line }) => line),
      isElsewhere ? `${posTabTitle(isElsewhere)}: ${reason}` : reason,
    );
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
    return joined([
      saver.start(),
      tabLease.subscribe(() => update({})),
      onTabDraftNews(() => update({})),
      storeEffect(
        store,
        // Among another party's tickets, its service charge may have been taken off.
        (state) => [leasedTabId(state), state.order.tab?.tableSessionId],
        (state) => {
          const tabId = leasedTabId(state);
          if (!tabId) return undefined;
          const stopWatching = tabLease.watch(tabId);
          return () => {
            stopWatching();
            // A colleague need not wait for the lease to lapse. By its turn this desk may have it again.
            void releaseTabEditingLock(
              tabId,
              () => !leasedTabId(store.get()) && !hasUnsavedEdits(store.get()),
            );
          };
        },
      ),
      storeEffect(store, ({ lease }) => [lease.state === 'lost'], followLostLease),
      storeEffect(
        store,
        ({ hasNewDish }) => [hasNewDish],
        ({ hasNewDish }) => (hasNewDish ? seekNewDishes(desk) : undefined),
      ),
    ]);
  }

  const desk: OrderDesk = {
    till,
    neighbours,
    state: store,
    flushTabDraft: saver.flushTabDraft,
    update,
    changeOrder,
    showStored,
    takeInTab,
    end: () => endLate({ changes: { dishes: [], hasMore: false } }),
    endLate,
    dropWaitingLines,
    whileBusy,
    start,
  };
  return desk;
}
