import { reuseJsonSnapshot } from '@/lib/json';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { VOID_FAILED } from '@/tables/data/voidTickets';
import { consumeNewlyCreatedTab, getStoredOrder } from '@/tabs/data/posTabDrafts';
import {
  DRAFT_WRITES_PAUSED,
  isTabDraftRetired,
  matchesSavedTabDraft,
  onTabDraftNews,
  rememberSavedTabDraft,
  retireTabDraft,
} from '@/tabs/data/tabDraftWrites';
import { isSealed, isTableTicket, type Tab } from '@/tabs/model/tab';
import { isSameDraft, type StoredOrder, type TabDraft } from '@/tabs/model/tabDraft';
import { posTabTitle } from '@/tabs/model/tabTitles';
import { showFailure, showLargeFailure, withdraw } from '@/ui/notices/showNotices';
import { EMPTY_ORDER, type HeldOrder, heldOrderOf, withTabDetails } from '../../model/heldOrder';
import { shownOrderOf } from '../../model/shownOrder';
import { releaseTabEditingLock } from '../lease/leaseCalls';
import { createTabLease } from '../lease/tabLease';
import type { OrderCarousel } from '../orderCarousel';
import {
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
import { tellOfLostChanges, tellOfMissing, tellOfUnsavedChanges } from './lostChanges';

export type OrderDesk = {
  /** With whoever is at the desk, or was last. */
  till: DeskTill;
  /** Where staff were as they opened this order. If it has ended before it could be read, they are back there. */
  cameFrom: OrderDesk | null;
  neighbours: Neighbours;
  state: ReadableStore<DeskState>;
  flushTabDraft(options?: { skipUnchanged?: boolean }): Promise<void>;
  update(change: Partial<DeskFacts>): void;
  changeOrder(change: Partial<HeldOrder>): void;
  showStored(stored: StoredOrder, change?: Partial<DeskFacts>): void;
  /** Takes in a newer row of the tab: it may have moved to another table, or changed its type. */
  takeInTab(tab: Tab): void;
  clearOrder(): void;
  dropWaitingLines(): void;
  whileBusy<Result>(action: () => Promise<Result>): Promise<Result>;
  start(): Unsubscribe;
};

export const UNCONFIRMED_FIRE = 'Ticket not confirmed';
export const DRAFT_UNAVAILABLE =
  'This draft is no longer available. It may already have been submitted or sent for payment.';

/** The till's other desks. */
type Neighbours = {
  carousel: OrderCarousel;
  openOrder(tab: Tab, preview?: TabDraft): OrderDesk;
  showNext(desk: OrderDesk, facts?: Partial<DeskFacts>): void;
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
    shown: shownOrderOf(null, priced),
  });
  const saver = createDraftSaver(
    store,
    () => desk.till.staff.id,
    (error, isRefused) => {
      update({ error });
      if (isRefused && !store.get().isCurrent) giveUp(undefined, error);
    },
  );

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

  const takeInTab = (tab: Tab) => update({ order: withTabDetails(store.get().order, tab) });

  function showStored({ tab, draft }: StoredOrder, change: Partial<DeskFacts> = {}) {
    if (isSealed(tab)) withdraw(UNCONFIRMED_FIRE);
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
    const { dishes, hasMore } = ownChanges(before, draft);
    if (tab.status !== 'open' && (before.loading || !before.isCurrent)) {
      giveUp({ dishes, hasMore });
      return retireTabDraft(tabId);
    }
    rememberSavedTabDraft(tabId, draft);
    if (before.isUnsaved && isOurs) return;
    const waiting = dishes.map((line) => ({ line, mergeable: true }));
    showStored(stored, { loading: false, waitingLines: [...waiting, ...before.waitingLines] });
    // Its payment would save the frozen lines over those of another device.
    if (before.checkoutQuote && !isSameDraft(draft, before.priced.draft))
      update({ checkoutQuote: null, error: 'This order has changed. Check it before taking a payment.' });
    if (hasMore) tellOfUnsavedChanges(tab);
    if (isTaken && before.isCurrent && before.lease.state === 'taken') dropWaitingLines();
  }

  /** The order has ended before this device could read it, or store what staff had tapped there before they left it. */
  function giveUp(changes = ownChanges(store.get()), refusal?: string) {
    const { order, waitingLines, isCurrent } = store.get();
    const dishes = [...changes.dishes, ...waitingLines.map(({ line }) => line)];
    update({ waitingLines: [] });
    if (order.tab) tellOfLostChanges(order.tab, { ...changes, dishes }, refusal);
    if (isCurrent && desk.cameFrom && dishes.length === 0)
      showFailure('Could not open ticket', new Error(DRAFT_UNAVAILABLE));
    clearOrder();
  }

  function followLostLease({ lease, isCurrent }: DeskState): undefined {
    if (lease.state !== 'lost') return;
    const message = 'This order is no longer available to edit. Your local edits have been kept.';
    if (isCurrent) showLargeFailure('Order editing paused', message);
    else giveUp();
  }

  /** After this the next item tapped opens a new tab. */
  function clearOrder() {
    saver.cancelAutosave();
    withdraw(UNCONFIRMED_FIRE, VOID_FAILED);
    const { order, waitingLines } = store.get();
    // What a table's guests order too late for their ticket is no takeaway.
    if (order.tab && isTableTicket(order.tab)) {
      update({ waitingLines: [] });
      tellOfLostChanges(order.tab, { dishes: waitingLines.map(({ line }) => line), hasMore: false });
    }
    neighbours.showNext(desk);
    dropWaitingLines();
    update({ order: EMPTY_ORDER, checkoutQuote: null, error: '' });
  }

  /** What the dishes waited for has not come about. */
  function dropWaitingLines() {
    const { waitingLines, order, isActive } = store.get();
    const reason = refusalOf(store.get());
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
        (state) => [leasedTabId(state)],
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
    ]);
  }

  const desk: OrderDesk = {
    till,
    cameFrom: null,
    neighbours,
    state: store,
    flushTabDraft: saver.flushTabDraft,
    update,
    changeOrder,
    showStored,
    takeInTab,
    clearOrder,
    dropWaitingLines,
    whileBusy,
    start,
  };
  return desk;
}
