import { readWithDeadline } from '@/backend/readWithDeadline';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { errorMessage } from '@/lib/errors';
import { isAwaitingPayment } from '@/payments/data/links/pendingLinks';
import { announceUnrecordedPayment } from '@/payments/data/paymentNotices';
import { startWalkIn, voidedDraftId } from '@/tabs/data/handOffs';
import { getActiveDayDraftTabs, getCurrentQsrTab, getStoredOrder } from '@/tabs/data/posTabDrafts';
import { isTabDraftRetired, retireTabDraft, reviveTabDraft } from '@/tabs/data/tabDraftWrites';
import { isSealed, isTableTicket, type Tab } from '@/tabs/model/tab';
import { posTabTitle } from '@/tabs/model/tabTitles';
import type { DeliveryDetails, NewOrderType } from '@/tabs/model/tabTypes';
import { showFailure, showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import type { OrderCarouselPage } from '../../model/carouselOrder';
import { EMPTY_ORDER } from '../../model/heldOrder';
import { type DeskState, ownChanges } from './deskState';
import { DESK_BUSY, openTab } from './newOrders';
import { DRAFT_UNAVAILABLE, type OrderDesk } from './orderDesk';
import type { OrderDesks } from './orderDesks';

/** What staff tap right after an unlock waits no longer than this to be stored. */
const FIRST_ANSWER_MS = 4_000;

/** Leaves the current order for a new one. Full service is the floor plan's to open. */
export async function createOrder(
  desk: OrderDesk,
  choice: NewOrderType,
  details?: DeliveryDetails,
): Promise<void> {
  if (desk.state.get().busy) throw new Error(DESK_BUSY);
  await desk.whileBusy(async () => {
    if (choice === 'dine_in_full_service') return startWalkIn();
    const tab = await openTab(desk, choice, details);
    desk.neighbours.showNext(desk, { ...EMPTY_ORDER, tab });
  });
}

/** The counter order that a new till starts with, unless staff have begun another by then. */
export async function openCounterOrder({ till, current, openOrder }: OrderDesks): Promise<void> {
  const at = { restaurantId: till.restaurant.id, registerId: till.register.id, staffId: till.staff.id };
  try {
    const tab = await getCurrentQsrTab(at);
    const { order } = current.get().state.get();
    const isFree = order.tab === null && order.lines.length === 0;
    if (tab && isFree && !isAwaitingPayment(tab.id)) openOrder(tab);
  } catch (error) {
    current.get().update({ error: errorMessage(error, 'The QSR tab could not be loaded.') });
  }
}

/** Staff have their own order up again, which may have ended since or be of another day. Then they have an empty screen. */
export async function checkOwnOrder({ current }: Pick<OrderDesks, 'current'>): Promise<void> {
  const own = current.get();
  forgetSettledOrder(own);
  const { tab } = own.state.get().order;
  if (!tab) return;
  own.update({ isBeingChecked: true });
  // Without an answer it is theirs all the same.
  await leaveUnlessOfToday(own, tab.id).catch(() => undefined);
  own.update({ isBeingChecked: false });
}

async function leaveUnlessOfToday(own: OrderDesk, tabId: string): Promise<void> {
  const read = (signal: AbortSignal) => getActiveDayDraftTabs(own.till.restaurant.id, signal);
  const drafts = await readWithDeadline(read, undefined, FIRST_ANSWER_MS);
  if (drafts.some((draft) => draft.id === tabId && !isSealed(draft))) return;
  const { tab, draft } = await getStoredOrder(tabId);
  const state = own.state.get();
  if (isSealed(tab))
    return own.endLate({ changes: ownChanges(state, draft), wasSent: tab.status !== 'voided' });
  // Another till may have closed the day in the middle of a payment, and its money be in staff's hands.
  if (state.unconfirmed === 'payment') {
    const bill = { name: posTabTitle(tab), ticketIds: [tab.id] };
    const amount = formatMinorCurrency(tab.totalAmount, tab.currency);
    announceUnrecordedPayment(bill, amount, 'Its day has been closed. Open it on Expedite, under Drafts.');
  }
  // What was tapped this morning is not for yesterday's guests. Of a table's dishes staff are told.
  const isForNext = !isTableTicket(tab);
  own.update({ waitingLines: state.waitingLines.map((waiting) => ({ ...waiting, isForNext })) });
  own.neighbours.showNext(own);
  own.dropWaitingLines('It was left open on another day.');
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

/** Switches to a neighbouring order, which is in sight already. */
export function navigateOrder(desk: OrderDesk, target: OrderCarouselPage): void {
  const state = desk.state.get();
  if (state.busy || state.openingTable || state.checkoutPrices || isTabDraftRetired(target.tab.id)) return;
  if (state.order.tab && !state.loading)
    desk.neighbours.carousel.remember(pageAsItStands(state.order.tab, state));
  if (isAwaitingPayment(target.tab.id))
    showLargeFailure('Could not switch order', 'That order is awaiting payment.');
  else desk.neighbours.openOrder(target.tab, target.draft);
}

/** Opens a draft that the kitchen display or the floor plan handed over. */
export function openHandedDraft(desks: Pick<OrderDesks, 'openOrder'>, handed: Tab): void {
  if (isAwaitingPayment(handed.id)) {
    showFailure('Could not open ticket', new Error(DRAFT_UNAVAILABLE));
    return;
  }
  // It may have been taken back from the kitchen.
  reviveTabDraft(handed.id);
  const desk = desks.openOrder(handed);
  desk.update({ checkoutPrices: null, error: '' });
  if (desk.state.get().loading) void preview(desk, handed.id);
}

/** The order is in sight before the desk has its lease, which the last order may still need. */
async function preview(desk: OrderDesk, tabId: string): Promise<void> {
  const stored = await getStoredOrder(tabId).catch(() => null);
  if (stored && desk.state.get().loading) desk.showStored(stored);
}

/** The current order has been voided or closed elsewhere. What staff tap next is for the next guest. */
export function leaveRemovedOrder(desk: OrderDesk, ending: 'voided' | 'closed'): void {
  const { tab } = desk.state.get().order;
  if (!tab) return;
  if (ending === 'voided') {
    desk.end();
    if (tab.id === voidedDraftId.get()) return;
    showNotices([{ kind: 'info', title: 'Order removed', message: 'This order is no longer available.' }]);
  } else {
    desk.endLate({ wasSent: true });
    retireTabDraft(tab.id);
  }
}

/** Staff have paid or voided this order on another screen, or sent its guests a link, so it needs no notice. */
export function forgetSettledOrder(desk: OrderDesk): void {
  const { order, checkoutPrices } = desk.state.get();
  if (!order.tab || checkoutPrices) return;
  if (isTabDraftRetired(order.tab.id) || isAwaitingPayment(order.tab.id)) desk.end();
}
