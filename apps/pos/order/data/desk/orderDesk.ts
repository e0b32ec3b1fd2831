import { tableToOpen } from '@/app/session/data/handOffs';
import { exactBackendNow } from '@/lib/backendTime';
import { reuseJsonSnapshot } from '@/lib/json';
import { createLatestRequest } from '@/lib/latestRequest';
import { createStore, patchStore, type ReadableStore, whenState } from '@/lib/store';
import { isLinkOut } from '@/payments/data/links/givenUpLinks';
import { announceLinkedOrder } from '@/payments/data/paymentNotices';
import { getTicketSession } from '@/tables/data/tableSessionApi';
import { getStoredOrder } from '@/tabs/data/posTabDrafts';
import {
  isTabDraftRetired,
  matchesSavedTabDraft,
  queueTabEditRequest,
  rememberSavedTabDraft,
} from '@/tabs/data/tabDraftWrites';
import { withdraw } from '@/ui/notices/showNotices';
import { EMPTY_ORDER, type HeldOrder, heldOrderOf, withTabDetails } from '../../model/heldOrder';
import { isStoredAsPriced } from '../../model/orderPricing';
import { isSealed, isTableTicket, type Tab } from '../../model/tab';
import { isSameDraft, type StoredOrder } from '../../model/tabDraft';
import { posTabTitle } from '../../model/tabTitles';
import { releaseUnawaited } from '../lease/leaseCalls';
import { createTabEditingLock } from '../lease/tabEditingLock';
import { createOrderCarousel } from '../orderCarousel';
import { astrayAfterMove } from './astray';
import {
  type ComingOrder,
  comingOrderOf,
  type DeskFacts,
  type DeskState,
  type DeskTill,
  INITIAL_FACTS,
  repriced,
} from './deskState';
import { CHANGED_ELSEWHERE, createDraftSaver, type FlushOptions } from './draftSaver';
import { keepEachChange } from './keptOrder';
import {
  hasUnsavedEdits,
  isClaimingToSave,
  isKnownStored,
  isOwnOrder,
  leasedTabId,
  may,
  standingOf,
} from './orderState';
import { followUnheardFire } from './unheardFires';
import { announceUnsavedEdits } from './unsavedEdits';
import { announceStrayDishes } from './waitingDishes';

export type OrderDesk = ReturnType<typeof createOrderDesk>;

/**
 * The order screen without its pixels: it holds one order, prices it, keeps its lease and saves it. The other
 * files of this folder are the things that staff can do at a desk.
 */
export function createOrderDesk(till: DeskTill) {
  const lock = createTabEditingLock(till.restaurant.id, {
    load: reloadDraft,
    hasUnsavedEdits: (): boolean => hasUnsavedEdits(store.get()),
  });
  const store = createStore<DeskState>({
    ...INITIAL_FACTS,
    countryCode: till.restaurant.countryCode,
    priced: repriced(INITIAL_FACTS),
    comingOrder: comingOrderOf(INITIAL_FACTS),
    lease: lock.statusOf(null),
  });
  const saver = createDraftSaver(store, till, {
    showError: (error) => update({ error }),
    onRefused: () => update({ isSaveRefused: true }),
    onSaved(draft) {
      const { tab } = store.get().order;
      if (tab?.id === draft.tabId)
        update({ saved: heldOrderOf(tab, { ...tab, ...draft }), isSaveRefused: false });
    },
  });
  const keepOrder = keepEachChange(till, store);
  /** Loads, switches and removals: whichever began last wins. */
  const loads = createLatestRequest();

  let newestMenu = INITIAL_FACTS.menu;
  const isHeld = (tabId: string): boolean => store.get().order.tab?.id === tabId;

  function update(change: Partial<DeskFacts>) {
    const before = store.get();
    const facts = { ...before, ...change };
    if (change.menu !== undefined) newestMenu = change.menu;
    // A new tax or service charge waits for the checkout to close: staff may have keyed its total into the reader.
    facts.menu = (before.checkoutQuote && facts.checkoutQuote && before.menu) || newestMenu;
    const lease = reuseJsonSnapshot(before.lease, lock.statusOf(facts.order.tab?.id ?? null));
    const comingOrder = reuseJsonSnapshot(before.comingOrder, comingOrderOf(facts));
    patchStore(store, { ...change, menu: facts.menu, priced: repriced(facts, before), lease, comingOrder });
  }

  function changeOrder(change: Partial<HeldOrder>) {
    update({ order: { ...store.get().order, ...change } });
  }

  function changeAim(change: Partial<DeskFacts>) {
    const { waitingDishes, orderSerial } = store.get();
    update({ ...change, waitingDishes: [], orderSerial: orderSerial + 1 });
    announceStrayDishes(waitingDishes);
  }

  /** Dishes that still wait, or are still being chosen, were not meant for the order that comes up now. */
  function turnAwayDishes(nextOrder: ComingOrder | null = null) {
    const { loading, handedTitle } = store.get();
    const change = { loading: loading && nextOrder !== null, nextOrder };
    // Those are meant for the one that another screen has handed over.
    if (handedTitle !== null) update(change);
    else changeAim(change);
  }

  /** Dishes wait for it from now on, whatever comes up before. Null if nothing more comes of it. */
  const awaitHandedOrder = (handedTitle: string | null) => changeAim({ handedTitle });

  /** `left` is the ticket as staff know it: as it was on the screen, unless they have chosen another, or as they chose it. */
  function holdIfMoved(left: Tab | null, isChosen = false) {
    const state = store.get();
    const astray = astrayAfterMove(state, left);
    if (astray === state.astray || (state.comingOrder?.title && !isChosen)) return;
    turnAwayDishes(state.nextOrder);
    update({ astray });
  }

  /** Puts a stored order, or none, in place of the one on the screen. No order leaves the screen any other way. */
  function showOrder(order: HeldOrder, change: Partial<DeskFacts> = {}) {
    const { order: left, saved, busy, unconfirmedTabId, astray } = store.get();
    const isAnother = left.tab?.id !== order.tab?.id;
    // Its new lease, after a lock, can bring it back while it is still being sent off.
    const isBeingSent = busy && order.tab?.id === unconfirmedTabId;
    if (!isKnownStored(store.get())) announceUnsavedEdits(left, saved, order);
    followUnheardFire(till.restaurant.id, left.tab, order.tab);
    update({
      order: reuseJsonSnapshot(left, order),
      saved: order,
      isSaveRefused: false,
      unconfirmedTabId: isBeingSent ? unconfirmedTabId : null,
      unaskedTabId: null,
      ...(isAnother && { chosenAt: change.unaskedTabId ? 0 : exactBackendNow() }),
      ...(isAnother && astray?.formerTitle !== undefined && { astray: null }),
      ...change,
    });
  }

  /** Claims an order that had come up by itself, and waits for the answer. */
  async function takeUpOrder() {
    const { unaskedTabId } = store.get();
    if (!unaskedTabId) return;
    update({ ownTabId: unaskedTabId, unaskedTabId: null });
    const isAnswered = (state: DeskState) =>
      state.lease.state !== 'checking' || leasedTabId(state) === null || state.interruption !== null;
    await whenState(store, isAnswered);
  }

  async function flushTabDraft(options?: FlushOptions) {
    if (!options?.skipUnchanged && standingOf(store.get()) === 'untouched') {
      const { draft } = store.get().priced;
      await takeUpOrder();
      if (!isSameDraft(store.get().priced.draft, draft)) throw new Error(CHANGED_ELSEWHERE);
    }
    return saver.flushTabDraft(options);
  }

  /**
   * After this the next item tapped opens a new tab. At the counter, so does one that was tapped while the last order
   * was being sent; a table's was meant for the table.
   */
  function clearOrder() {
    const { order, comingOrder } = store.get();
    if (order.tab && isTableTicket(order.tab) && comingOrder === null) turnAwayDishes();
    saver.cancelAutosave();
    // Whether it was sent or removed, an earlier failure to send it is no longer news.
    if (order.tab) withdraw(posTabTitle(order.tab));
    showOrder(EMPTY_ORDER, { checkoutQuote: null, error: '' });
  }

  function stopCheckout(reason: string) {
    if (!store.get().checkoutQuote) return;
    update({ checkoutQuote: null, error: `${reason} Check it before taking a payment.` });
  }

  /** Shows the held order as the backend has it. An open checkout survives only if its bill is still the same. */
  function showStored(stored: StoredOrder, unaskedTabId = store.get().unaskedTabId) {
    const { order, priced } = store.get();
    const next = heldOrderOf(stored.tab, stored.draft);
    rememberSavedTabDraft(stored.tab.id, stored.draft);
    if (!isStoredAsPriced(stored, priced)) stopCheckout('This order has changed.');
    // A discount is stored as no more than the order comes to, but staff may be about to swap its dishes.
    const isUnchanged = isHeld(stored.tab.id) && isSameDraft(stored.draft, priced.draft);
    showOrder(isUnchanged ? { ...next, discount: order.discount } : next, { unaskedTabId });
    holdIfMoved(order.tab);
    // Another device may have saved it in its happy hour.
    if (stored.tab.totalAmount !== store.get().priced.totalAmountMinor) saver.forgetWritten();
  }

  /** Takes in a row of the held tab: it may have moved to another table, changed its type or been given a timer. */
  function takeInTab(tab: Tab) {
    const { order, priced } = store.get();
    const { tab: before } = order;
    if (before?.id !== tab.id) return;
    // A move may arrive in steps. It is at the other party's table once it has that one's name.
    const isRenamed = posTabTitle(tab) !== posTabTitle(before);
    const tableSessionId = (!isRenamed && before.tableSessionId) || tab.tableSessionId;
    update({ order: withTabDetails(order, { ...tab, tableSessionId }) });
    holdIfMoved(before);
    if (store.get().priced.totalAmountMinor !== priced.totalAmountMinor)
      stopCheckout('This order has changed.');
    if (isSealed(tab) && !order.sealedDraft) update({ unconfirmedTabId: tab.id });
  }

  const isStillHeld = (tabId: string, signal: AbortSignal): boolean =>
    !signal.aborted && !isTabDraftRetired(tabId) && isHeld(tabId);

  /** Null when the desk has moved on meanwhile. */
  async function readHeld(tabId: string, signal: AbortSignal): Promise<StoredOrder | null> {
    const stored = await getStoredOrder(tabId, signal);
    return isStillHeld(tabId, signal) ? stored : null;
  }

  /** Whether another till has sent its guest a link since staff here chose the order. */
  async function isLinkNews(tabId: string): Promise<boolean> {
    const { chosenAt } = store.get();
    const isOut = await isLinkOut(till.restaurant.id, tabId, chosenAt).catch(() => false);
    return isOut && store.get().chosenAt === chosenAt;
  }

  /** The next dish would close that link, and is hardly for this guest. Answers whether the order has left the screen. */
  function leaveToLink(): boolean {
    const { order, unaskedTabId } = store.get();
    const { tab } = order;
    if (!tab || !may(store.get(), 'yield') || hasUnsavedEdits(store.get())) return false;
    // Whoever charges it need not wait for its lease to lapse.
    if (isOwnOrder(store.get())) releaseUnawaited(tab.id);
    turnAwayDishes();
    clearOrder();
    if (unaskedTabId) return true;
    const title = posTabTitle(tab);
    announceLinkedOrder(title);
    // The next dish of a takeaway rightly opens a new one.
    if (isTableTicket(tab)) update({ astray: { reason: `${title} is awaiting payment.` } });
    return true;
  }

  /** Edits that were made before the lease came are kept, as long as nobody else is or has been at the order. */
  async function reloadDraft(tabId: string, signal: AbortSignal, isTaken = false) {
    // In the queue, or a save that slips in while the answer is on its way would be taken back.
    const reading = queueTabEditRequest(() => getStoredOrder(tabId, signal));
    const [stored, isLinked] = await Promise.all([reading, isLinkNews(tabId)]);
    if (!isStillHeld(tabId, signal)) return;
    if (isLinked && leaveToLink()) return;
    const isUntouched = !isTaken && !isSealed(stored.tab) && matchesSavedTabDraft(tabId, stored.draft);
    if (!isUntouched || !hasUnsavedEdits(store.get())) return showStored(stored);
    rememberSavedTabDraft(tabId, stored.draft);
    update({ saved: heldOrderOf(stored.tab, stored.draft) });
  }

  /** The floor then comes up at the table that staff have served here, and not at the one that they last opened there. */
  async function leaveAtTable(tabId: string) {
    const session = await getTicketSession(till.restaurant.id, tabId);
    if (session && store.get().isActive)
      tableToOpen.leave({ tableId: session.tableId, roomId: session.roomId, isServed: true });
  }

  /** Sends what changes the tab other than by a save. Until that is answered, the order waits to hear what became of it. */
  async function sendForTab<Answer>(tabId: string, send: () => Promise<Answer>): Promise<Answer> {
    update({ unconfirmedTabId: tabId });
    const { tab } = store.get().order;
    if (tab && isTableTicket(tab)) leaveAtTable(tabId).catch(() => undefined);
    // Before it leaves: after a power cut nothing else would say that it had been sent.
    await keepOrder();
    const answer = await send();
    update({ unconfirmedTabId: null });
    return answer;
  }

  /** Before an order with unsaved edits is left. A refused or failed claim ends the wait too. */
  const leaseAnswered = () => whenState(store, (state) => !isClaimingToSave(state));

  /** Whoever acts on the order knows which one it is. */
  async function whileBusy<Result>(action: () => Promise<Result>): Promise<Result> {
    update({ busy: true, astray: null });
    try {
      return await action();
    } finally {
      update({ busy: false });
    }
  }

  return {
    till,
    state: store as ReadableStore<DeskState>,
    update,
    turnAwayDishes,
    awaitHandedOrder,
    carousel: createOrderCarousel(till.restaurant.id, takeInTab),
    loads,
    lock,
    startSaving: saver.start,
    flushTabDraft,
    changeOrder,
    showOrder,
    holdIfMoved,
    showStored,
    takeUpOrder,
    takeInTab,
    clearOrder,
    stopCheckout,
    readHeld,
    isLinkNews,
    leaveToLink,
    sendForTab,
    leaseAnswered,
    whileBusy,
  };
}
