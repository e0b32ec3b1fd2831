import { errorMessage } from '@/lib/errors';
import { isAwaitingPayment } from '@/payments/data/links/pendingLinks';
import { startWalkIn } from '@/tabs/data/handOffs';
import { getActiveDayDraftTabs, getCurrentQsrTab, getStoredOrder } from '@/tabs/data/posTabDrafts';
import { isTabDraftRetired, retireTabDraft, reviveTabDraft } from '@/tabs/data/tabDraftWrites';
import { isSealed, type Tab } from '@/tabs/model/tab';
import type { DeliveryDetails, NewOrderType } from '@/tabs/model/tabTypes';
import { showFailure, showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import type { OrderCarouselPage } from '../../model/carouselOrder';
import { EMPTY_ORDER } from '../../model/heldOrder';
import { type DeskState, ownChanges } from './deskState';
import { leaveSentOrder, mayBeSent } from './fireAndVoid';
import { tellOfLostChanges } from './lostChanges';
import { DESK_BUSY, openTab } from './newOrders';
import { DRAFT_UNAVAILABLE, type OrderDesk } from './orderDesk';
import type { OrderDesks } from './orderDesks';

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
    desk.neighbours.showNext(desk, { order: { ...EMPTY_ORDER, tab } });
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

/** Staff have their own order up again. One that has ended meanwhile, or is of another day, makes way for an empty screen. */
export async function checkOwnOrder({ till, current, showNext }: OrderDesks): Promise<void> {
  const own = current.get();
  const { tab } = own.state.get().order;
  if (!tab) return;
  // Without a connection it is theirs all the same.
  const drafts = await getActiveDayDraftTabs(till.restaurant.id).catch(() => [tab]);
  const isStillOpen = drafts.some((draft) => draft.id === tab.id && !isSealed(draft));
  if (!isStillOpen || isAwaitingPayment(tab.id)) showNext(own);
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
  if (state.busy || state.openingTable || state.checkoutQuote || isTabDraftRetired(target.tab.id)) return;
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
  desk.update({ checkoutQuote: null, error: '' });
  if (desk.state.get().loading) void preview(desk, handed.id);
}

/** The order is in sight before the desk has its lease, which the last order may still need. */
async function preview(desk: OrderDesk, tabId: string): Promise<void> {
  const stored = await getStoredOrder(tabId).catch(() => null);
  if (stored && desk.state.get().loading) desk.showStored(stored);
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
  const changes = ownChanges(state);
  retireTabDraft(tab.id);
  desk.clearOrder();
  if (ending === 'voided')
    showNotices([{ kind: 'info', title: 'Order removed', message: 'This order is no longer available.' }]);
  else tellOfLostChanges(tab, changes);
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
