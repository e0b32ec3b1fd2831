import { whenState } from '@/lib/store';
import { wentThroughUnheard } from '@/payments/data/checkouts/unsettledCheckouts';
import { announceLateOrder } from '@/payments/data/paymentNotices';
import { getPosTab } from '@/tabs/data/posTabDrafts';
import { expectLateFire } from '@/tabs/data/tabCalls';
import {
  recallTabDrafts,
  rememberAttemptedTabDraft,
  rememberSavedTabDraft,
  retireTabDraft,
} from '@/tabs/data/tabDraftWrites';
import { withdraw } from '@/ui/notices/showNotices';
import { isPlaced, isSealed, isTableTicket, type Tab } from '../../model/tab';
import { posTabTitle } from '../../model/tabTitles';
import { NEXT_ORDER } from './deskState';
import { handedOver } from './handOver';
import { readKeptOrder } from './keptOrder';
import type { OrderDesk } from './orderDesk';
import { hasUnsavedEdits, standingOf } from './orderState';
import { forgetSettledTicket } from './switchingOrders';
import { announceStrayDishes } from './waitingDishes';

/** Staff who find it neither on the screen nor among the open orders would ring it up again. */
async function announceIfUnheard(restaurantId: string, tab: Tab) {
  if (isPlaced(tab) && !(await wentThroughUnheard(restaurantId, tab.id))) announceLateOrder(posTabTitle(tab));
}

/** Puts the desk back to where a power cut left it. */
export async function bringBackOrder(desk: OrderDesk): Promise<void> {
  const kept = await readKeptOrder(desk.till.restaurant.id).catch(() => null);
  if (!kept) return desk.update({ interruption: { by: 'lock', at: 0 } });
  const { order, saved, isUnconfirmed, isSaved, drafts, keptAt, staff = desk.till.staff } = kept;
  const tabId = order.tab?.id ?? null;
  if (tabId) recallTabDrafts(tabId, drafts);
  const waiting = kept.waitingDishes.filter((dish) => tabId && dish.tabId === tabId);
  desk.update({
    interruption: { by: 'lock', at: keptAt },
    order,
    saved,
    waitingDishes: [...waiting, ...desk.state.get().waitingDishes],
    ownTabId: tabId,
    chosenAt: keptAt,
    unconfirmedTabId: isUnconfirmed ? tabId : null,
    astray: kept.astray,
    places: kept.places,
  });
  desk.update(handedOver(desk.state.get(), staff, desk.till.staff));
  // Unless it was known to be saved, it may have been on its way to the backend.
  const remember = isSaved ? rememberSavedTabDraft : rememberAttemptedTabDraft;
  if (tabId) remember(tabId, desk.state.get().priced.draft);
  announceStrayDishes(kept.waitingDishes.filter((dish) => !waiting.includes(dish)));
}

/** A fire, a payment or a change of type went unanswered before a lock or a power cut. */
async function hearOfSentOrder(desk: OrderDesk, signal: AbortSignal) {
  const { restaurant } = desk.till;
  const { order, waitingDishes } = desk.state.get();
  if (!order.tab) return;
  const tab = await getPosTab(order.tab.id).catch(() => null);
  if (signal.aborted) return;
  if (!tab || !isSealed(tab)) expectLateFire(order.tab.id);
  if (!tab) return;
  // One that waits for its timer can still be shown.
  if (!isSealed(tab) || (tab.status === 'open' && waitingDishes.length === 0)) {
    if (isSealed(tab)) withdraw(posTabTitle(tab));
    desk.update({ unconfirmedTabId: null });
    return desk.takeInTab(tab);
  }
  if (tab.status === 'open') announceLateOrder(posTabTitle(tab), true);
  else {
    // First, since after a power cut nothing else would tell of it.
    await announceIfUnheard(restaurant.id, tab);
    if (signal.aborted) return;
    retireTabDraft(tab.id);
  }
  if (isTableTicket(tab)) desk.turnAwayDishes(NEXT_ORDER);
  const { waitingDishes: left } = desk.state.get();
  const strays = left.filter((dish) => dish.tabId === tab.id && !dish.mayBeForNext);
  desk.update({ waitingDishes: left.filter((dish) => !strays.includes(dish)) });
  announceStrayDishes(strays);
  desk.clearOrder();
}

/**
 * Ends what a lock or a power cut has interrupted, and answers whether staff go on from there: with unsaved work, or with
 * the next order after one that was sent off. Then there is no other to load.
 */
export async function takeUpLeftOrder(desk: OrderDesk, signal: AbortSignal): Promise<boolean> {
  const { tab: left } = desk.state.get().order;
  await whenState(desk.state, ({ busy }) => !busy);
  forgetSettledTicket(desk);
  if (desk.state.get().unconfirmedTabId) await hearOfSentOrder(desk, signal);
  const state = desk.state.get();
  const wasSentOff = left !== null && state.order.tab === null;
  const hasWaiting = state.waitingDishes.some(({ tabId }) => tabId !== null);
  return wasSentOff || hasWaiting || standingOf(state) === 'opening' || hasUnsavedEdits(state);
}
