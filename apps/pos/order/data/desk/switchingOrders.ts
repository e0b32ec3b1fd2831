import { errorMessage } from '@/lib/errors';
import { whenState } from '@/lib/store';
import { isAwaitingPayment } from '@/payments/data/links/pendingLinks';
import { startWalkIn } from '@/tabs/data/handOffs';
import { getActiveDayDraftTabs, getCurrentQsrTab, isNewTab } from '@/tabs/data/posTabDrafts';
import { isTabDraftRetired, retireTabDraft, reviveTabDraft } from '@/tabs/data/tabDraftWrites';
import type { Tab } from '@/tabs/model/tab';
import type { DeliveryDetails, NewOrderType } from '@/tabs/model/tabTypes';
import { showFailure, showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import type { OrderCarouselPage } from '../../model/carouselOrder';
import { EMPTY_ORDER, type HeldOrder } from '../../model/heldOrder';
import { releaseUnawaited } from '../lease/leaseCalls';
import { type DeskState, isDeskIdle } from './deskState';
import { leaveSentOrder, mayBeSent } from './fireAndVoid';
import { type KeptOrder, takeKeptOrder, tellOfUnsavedChanges } from './keptOrders';
import { assertIdle, openTab } from './newOrders';
import type { OrderDesk } from './orderDesk';
import { openTabForLines } from './orderEdits';

export const DRAFT_UNAVAILABLE =
  'This draft is no longer available. It may already have been submitted or sent for payment.';

/**
 * Saves the current order, then does the work that replaces it. When another load has begun meanwhile the signal
 * is aborted: the work should then change nothing, and its failure is dropped.
 */
export async function replaceOrder(
  desk: OrderDesk,
  work: (signal: AbortSignal) => Promise<void>,
): Promise<void> {
  const signal = desk.beginLoad();
  const saved = !desk.state.get().loading && desk.saveToLeave();
  desk.update({ loading: true, checkoutQuote: null, error: '' });
  try {
    await saved;
    if (!signal.aborted) await work(signal);
  } catch (error) {
    if (signal.aborted) return;
    desk.dropWaitingLines();
    throw error;
  } finally {
    if (!signal.aborted) desk.update({ loading: false });
  }
}

/** A fire or a void that is still under way ends by clearing the screen, so another order waits for that. */
export const whenFree = ({ state }: OrderDesk): Promise<void> => whenState(state, ({ busy }) => !busy);

/** Leaves the current order, saved, for a new one. Full service is the floor plan's to open. */
export async function createOrder(
  desk: OrderDesk,
  choice: NewOrderType,
  details?: DeliveryDetails,
): Promise<void> {
  assertIdle(desk);
  const { order, lease } = desk.state.get();
  const openNew = async () => {
    if (choice === 'dine_in_full_service') return startWalkIn();
    const tab = await openTab(desk, choice, details);
    desk.update({ order: { ...EMPTY_ORDER, tab } });
    if (order.tab && lease.editable) releaseUnawaited(order.tab.id);
  };
  await desk.whileBusy(() => replaceOrder(desk, openNew));
}

/** Claims the order, so that it opens ready to edit. */
async function claimAndShow(desk: OrderDesk, tabId: string, signal: AbortSignal) {
  const stored = await desk.prepareSwitch(tabId, signal);
  if (!signal.aborted && !isTabDraftRetired(tabId)) desk.showStored(stored);
}

async function showKeptOrder(desk: OrderDesk, { order, unsaved }: KeptOrder, signal: AbortSignal) {
  const { tab } = order;
  const show = (shown: HeldOrder) => signal.aborted || desk.update({ order: shown });
  if (!tab) return void show(order);
  try {
    const drafts = await getActiveDayDraftTabs(desk.till.restaurant.id, signal);
    if (isAwaitingPayment(tab.id) || !drafts.some(({ id }) => id === tab.id)) {
      if (unsaved) tellOfUnsavedChanges(tab);
    } else if (unsaved) {
      show(order);
    } else {
      await claimAndShow(desk, tab.id, signal);
      // It was still being sent off at the lock.
      if (desk.state.get().order.sealedDraft) show(EMPTY_ORDER);
    }
  } catch {
    // Without a connection it is theirs all the same.
    show(order);
  }
}

/** Staff find their own order as they left it, or an empty screen. */
export async function loadCurrentTab(desk: OrderDesk): Promise<void> {
  const { restaurant, register, staff } = desk.till;
  const at = { restaurantId: restaurant.id, registerId: register.id, staffId: staff.id };
  try {
    await replaceOrder(desk, async (signal) => {
      const kept = await takeKeptOrder(desk.till);
      if (kept) return showKeptOrder(desk, kept, signal);
      const tab = await getCurrentQsrTab(at);
      if (tab && !isAwaitingPayment(tab.id)) await claimAndShow(desk, tab.id, signal);
    });
    // The first lines of an order whose tab had not opened yet.
    if (desk.state.get().order.lines.length > 0) await openTabForLines(desk);
  } catch (error) {
    desk.update({ error: errorMessage(error, 'The QSR tab could not be loaded.') });
  }
}

function pageAsItStands(tab: Tab, { priced }: DeskState): OrderCarouselPage {
  return {
    tab: {
      ...tab,
      totalAmount: priced.totalAmountMinor,
      serviceChargeAmount: priced.serviceChargeAmountMinor,
    },
    draft: { ...priced.draft, fulfillmentType: tab.fulfillmentType, deliveryDetails: tab.deliveryDetails },
  };
}

/** Switches to a neighbouring order, and answers whether the desk now shows it. */
export async function navigateOrder(desk: OrderDesk, target: OrderCarouselPage): Promise<boolean> {
  const state = desk.state.get();
  const { order, isUnsaved, lease, openingTable, checkoutQuote } = state;
  // What was changed here would be left behind.
  const isCutOff = isUnsaved && !lease.editable;
  if (!isDeskIdle(state) || isCutOff || openingTable || checkoutQuote) return false;

  desk.update({ switchingOrder: true });
  try {
    await replaceOrder(desk, async (signal) => {
      if (order.tab) desk.carousel.remember(pageAsItStands(order.tab, state));
      if (isAwaitingPayment(target.tab.id)) throw new Error('That order is awaiting payment.');
      await claimAndShow(desk, target.tab.id, signal);
    });
  } catch (error) {
    const problem = errorMessage(error, 'Please try again.');
    showLargeFailure('Could not switch order', `${problem} Your current order is still open.`);
  } finally {
    desk.update({ switchingOrder: false });
  }
  return desk.state.get().order.tab?.id === target.tab.id;
}

/** Opens a draft that the kitchen display or the floor plan handed over. */
export async function openHandedDraft(desk: OrderDesk, handed: Tab): Promise<void> {
  await whenFree(desk);
  const { order, loading, lease } = desk.state.get();
  if (order.tab?.id === handed.id && !order.sealedDraft && !loading && lease.state !== 'lost') {
    // It may have been moved to another table since this screen last showed it.
    desk.takeInTab(handed);
    return desk.update({ checkoutQuote: null, error: '' });
  }
  await replaceOrder(desk, async (signal) => {
    if (isNewTab(handed.id)) return desk.update({ order: { ...EMPTY_ORDER, tab: handed } });
    if (isAwaitingPayment(handed.id)) throw new Error(DRAFT_UNAVAILABLE);
    // It may have been taken back from the kitchen.
    reviveTabDraft(handed.id);
    const stored = await desk.prepareSwitch(handed.id, signal);
    if (stored.tab.status !== 'open') {
      retireTabDraft(handed.id);
      throw new Error(DRAFT_UNAVAILABLE);
    }
    if (!signal.aborted) desk.showStored(stored);
  }).catch((error: unknown) => showFailure('Could not open ticket', error));
}

/** The current order has been voided or closed elsewhere. What staff tap next is for the next guest. */
export function leaveRemovedOrder(desk: OrderDesk, ending: 'voided' | 'closed'): void {
  const state = desk.state.get();
  const { tab } = state.order;
  if (!tab) return;
  // Staff had sent it off themselves, though unheard.
  if (ending === 'closed' && mayBeSent(state)) {
    leaveSentOrder(desk);
    return;
  }
  desk.beginLoad();
  retireTabDraft(tab.id);
  desk.clearOrder();
  desk.update({ loading: false });
  if (ending === 'voided')
    showNotices([{ kind: 'info', title: 'Order removed', message: 'This order is no longer available.' }]);
  else if (state.isUnsaved) tellOfUnsavedChanges(tab);
}

/** Staff voided this draft on another screen of this device, so it needs no notice. */
export function forgetVoidedDraft(desk: OrderDesk, tabId: string): void {
  if (desk.state.get().order.tab?.id !== tabId) return;
  retireTabDraft(tabId);
  desk.clearOrder();
}

/** The same for a ticket that was paid or voided with its whole table, or whose guests got a link there. */
export function forgetSettledTicket(desk: OrderDesk): void {
  const { order, checkoutQuote } = desk.state.get();
  if (!order.tab || checkoutQuote) return;
  if (isTabDraftRetired(order.tab.id) || isAwaitingPayment(order.tab.id)) desk.clearOrder();
}
