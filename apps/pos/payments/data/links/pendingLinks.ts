import { errorMessage } from '@/lib/errors';
import { createLatestRequest } from '@/lib/latestRequest';
import type { Unsubscribe } from '@/lib/listeners';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { createHandOff } from '@/session/data/handOff';
import { showScreen } from '@/session/data/navigation';
import { draftToOpen } from '@/tabs/data/handOffs';
import { posTabTitle } from '@/tabs/model/tabTitles';
import { showNotices } from '@/ui/notices/showNotices';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';
import { showPrintWarning } from '../paymentNotices';
import { settleGivenUpLink } from './givenUpLink';
import { type PendingPaymentSession, startLinkSession } from './linkSession';
import { loadPendingLinks, pendingLinkStore, savePendingLink } from './pendingLinkStore';

type PendingLinks = {
  restaurantId: string | null;
  /** The stored payments have been loaded. Until then any tab may be awaiting one. */
  ready: boolean;
  loadError: string;
  sessions: readonly PendingPaymentSession[];
  /** The tabs of those sessions, which must not be opened for editing. */
  tabIds: readonly string[];
  /** Paid, and their pills have left the footer. */
  dismissedTabIds: readonly string[];
  /** Whose panel is shown. */
  openTabId: string | null;
};

const NONE: PendingLinks = {
  restaurantId: null,
  ready: false,
  loadError: '',
  sessions: [],
  tabIds: [],
  dismissedTabIds: [],
  openTabId: null,
};

const store = createStore(NONE);
const loads = createLatestRequest();

/** The selected restaurant's payment links that are still out. */
export const pendingLinks: ReadableStore<PendingLinks> = store;

/** A payment whose method staff want to change, for the order screen or the unpaid checkout to reopen. */
export const paymentToResume = createHandOff<PendingLinkPayment>();

export const footerSessionsOf = ({ sessions, dismissedTabIds }: PendingLinks) =>
  sessions.filter(({ payment }) => !dismissedTabIds.includes(payment.tab.id));

export const isAwaitingPayment = (tabId: string): boolean => pendingLinks.get().tabIds.includes(tabId);

const sessionOf = (tabId: string | null) =>
  store.get().sessions.find(({ payment }) => payment.tab.id === tabId);

function hold(sessions: PendingPaymentSession[], change?: Partial<PendingLinks>) {
  patchStore(store, { ...change, sessions, tabIds: sessions.map(({ payment }) => payment.tab.id) });
}

function drop(tabId: string) {
  const { sessions, dismissedTabIds, openTabId } = store.get();
  const dropped = sessionOf(tabId);
  dropped?.stop();
  hold(
    sessions.filter((session) => session !== dropped),
    {
      dismissedTabIds: dismissedTabIds.filter((id) => id !== tabId),
      openTabId: openTabId === tabId ? null : openTabId,
    },
  );
}

/** A paid link stays until its pill has gone, its prints are queued and its panel is closed. */
function dropFinished() {
  const { dismissedTabIds, openTabId } = store.get();
  for (const tabId of dismissedTabIds) {
    if (tabId !== openTabId && sessionOf(tabId)?.state.get().confirmation) drop(tabId);
  }
}

function follow(payment: PendingLinkPayment): PendingPaymentSession {
  const { tab } = payment;
  return startLinkSession(payment, {
    onSettled({ printWarning }) {
      // With the panel closed there is no confirmation screen to raise it.
      if (printWarning && store.get().openTabId !== tab.id) showPrintWarning(printWarning);
      dropFinished();
    },
    onMethodChanged(orderId) {
      drop(tab.id);
      // Another register may have sent it to the kitchen since, or taken it back, and changed it before.
      const isAsSent = orderId === tab.deferredOrderId;
      const changed = { ...payment, tab: { ...tab, deferredOrderId: orderId }, checkoutDraft: undefined };
      paymentToResume.leave(isAsSent ? payment : changed);
      if (orderId) return;
      // Staff chose that ticket before this order, and it may still be waiting for a slow fire.
      draftToOpen.clear();
      showScreen('restaurant');
    },
    onEnded(ending) {
      drop(tab.id);
      const message = `${posTabTitle(tab)} has been ${ending}, so its link can no longer be paid.`;
      showNotices([{ kind: 'info', size: 'large', title: 'Payment link closed', message }]);
    },
  });
}

export async function reloadPendingLinks(): Promise<void> {
  const { restaurantId, ready } = store.get();
  if (!restaurantId || ready) return;
  const signal = loads.begin();
  try {
    const stored = await loadPendingLinks(restaurantId);
    if (signal.aborted) return;
    const shown = stored.filter(({ givenUp }) => !givenUp);
    hold(
      shown.map((payment) => follow({ ...payment, restored: true })),
      { ready: true, loadError: '' },
    );
  } catch (error) {
    if (signal.aborted) return;
    patchStore(store, { loadError: errorMessage(error, 'Saved payment links could not be loaded.') });
  }
}

/** Runs behind the PIN pad too: a link that is paid then still prints its ticket. */
export function watchPendingLinks(restaurantId: string): Unsubscribe {
  store.set({ ...NONE, restaurantId });
  void reloadPendingLinks();
  const stopReviewing = pendingLinkStore.watch(restaurantId, async (payment, life) => {
    if (payment.givenUp) return settleGivenUpLink(payment, life);
    // One that is on show settles itself: its session only needs the turns.
    await sessionOf(payment.tab.id)?.review();
    return null;
  });
  return () => {
    stopReviewing();
    loads.cancel();
    for (const session of store.get().sessions) session.stop();
    store.set(NONE);
  };
}

export function openPaymentLink(tabId: string | null): void {
  patchStore(store, { openTabId: tabId });
  dropFinished();
}

/** Closing a panel that shows the confirmation ends its payment; otherwise it is only put away. */
export function closePaymentLink(tabId: string): void {
  if (sessionOf(tabId)?.state.get().confirmation) drop(tabId);
  else if (store.get().openTabId === tabId) openPaymentLink(null);
}

export function dismissFooterPayment(tabId: string): void {
  if (!sessionOf(tabId)?.state.get().live.paid) return;
  patchStore(store, { dismissedTabIds: [...store.get().dismissedTabIds, tabId] });
  dropFinished();
}

/** Stores a payment, delivers it and shows its panel. A tab that has one out already keeps that one. */
export async function startLinkPayment(payment: PendingLinkPayment): Promise<void> {
  const tabId = payment.tab.id;
  if (!store.get().ready) throw new Error('Wait for saved payment links to finish loading.');
  if (!sessionOf(tabId)) await savePendingLink(payment);
  if (store.get().restaurantId !== payment.restaurantId) return;
  if (!sessionOf(tabId)) hold([...store.get().sessions, follow(payment)]);
  openPaymentLink(tabId);
}
