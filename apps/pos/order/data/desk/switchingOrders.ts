import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { exactBackendNow } from '@/lib/backendTime';
import { problemSentence } from '@/lib/posErrorMessages';
import { createKeyedFlights } from '@/lib/singleFlight';
import { whenState } from '@/lib/store';
import { wentThroughUnheard } from '@/payments/data/checkouts/unsettledCheckouts';
import { isLinkOut } from '@/payments/data/links/givenUpLinks';
import { isAwaitingPayment } from '@/payments/data/links/pendingLinks';
import { getOpenDraftTabs, getPosTab } from '@/tabs/data/posTabDrafts';
import { hasSendOffFailed, mayStillFire } from '@/tabs/data/tabCalls';
import { isTabDraftRetired, retireTabDraft, reviveTabDraft } from '@/tabs/data/tabDraftWrites';
import type { NoticeInput } from '@/ui/notices/notice';
import { showFailure, showLargeFailure, showNotices, withdraw } from '@/ui/notices/showNotices';
import type { OrderCarouselPage } from '../../model/carouselOrder';
import { heldOrderOf } from '../../model/heldOrder';
import { isFired, isPlaced, type Tab } from '../../model/tab';
import { posTabTitle } from '../../model/tabTitles';
import { releaseUnawaited } from '../lease/leaseCalls';
import { carouselViewOf } from '../orderCarousel';
import { astrayAfter, notOpened } from './astray';
import { type DeskState, NEXT_ORDER } from './deskState';
import type { OrderDesk } from './orderDesk';
import { hasUnsavedEdits, isClaimingToSave, may, orderStateOf } from './orderState';
import { forgetUnheardFire, isOwed } from './unheardFires';

export const DRAFT_UNAVAILABLE =
  'This draft is no longer available. It may already have been submitted or sent for payment.';

const REMOVED: NoticeInput = {
  kind: 'info',
  title: 'Order removed',
  message: 'This order is no longer available.',
};
const closedNotice = (tab: Tab): NoticeInput => ({
  kind: 'info',
  title: 'Order closed',
  message: `${posTabTitle(tab)} was paid or fired elsewhere.`,
});
const FIRED_AFTER_ALL: NoticeInput = {
  kind: 'success',
  size: 'large',
  title: 'Ticket confirmed',
  message: 'It had been sent after all. Collect its payment on Expedite or at its table.',
};

/** Staff may believe that they are at the order which they have chosen. Another device may have closed it under the finger. */
export function missOrder(desk: OrderDesk, chosen?: Tab): void {
  const { order, astray } = desk.state.get();
  // They have already read of one that they chose later.
  if (astray) return;
  if (!chosen) desk.update({ astray: notOpened('That order') });
  else if (chosen.id !== order.tab?.id) desk.update({ astray: notOpened(posTabTitle(chosen)) });
}

/** An order does not come up by itself while its guest may be paying a link: the next dish would close that. */
export const isLeftToLink = ({ till }: OrderDesk, tabId: string): Promise<boolean> =>
  isLinkOut(till.restaurant.id, tabId).catch(() => false);

/**
 * Saves the current order, then does the work that replaces it. When another load has begun meanwhile the signal
 * is aborted: the work should then change nothing, and its failure is dropped.
 */
export async function replaceOrder(
  desk: OrderDesk,
  work: (signal: AbortSignal) => Promise<void>,
  orderTitle: string | null = null,
): Promise<void> {
  const signal = desk.loads.begin();
  const saved = !desk.state.get().loading && desk.flushTabDraft({ skipUnchanged: true });
  desk.update({ loading: true, checkoutQuote: null, error: '' });
  if (!desk.state.get().nextOrder) {
    // What comes up by itself may be the order that staff are at, and are choosing a dish for.
    if (orderTitle === null) desk.update({ nextOrder: NEXT_ORDER });
    else desk.turnAwayDishes({ title: orderTitle, by: 'desk' });
  }
  try {
    await saved;
    if (!signal.aborted) await work(signal);
  } catch (error) {
    if (signal.aborted) return;
    desk.turnAwayDishes();
    throw error;
  } finally {
    if (!signal.aborted) desk.update({ loading: false, nextOrder: null });
  }
}

async function claimAndShow(desk: OrderDesk, chosen: Tab, signal: AbortSignal) {
  const tabId = chosen.id;
  const { tab: left } = desk.state.get().order;
  const { granted, tab, draft } = await desk.lock.prepareSwitch(tabId, signal);
  if (signal.aborted || isTabDraftRetired(tabId)) return;
  desk.showOrder(heldOrderOf(tab, draft), { ownTabId: null, chosenAt: exactBackendNow() });
  desk.holdIfMoved(chosen, true);
  // Two tills that go to each other's order would else wait for each other.
  if (!granted && left && left.id !== tabId) releaseUnawaited(left.id);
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

/** Resolves when no swipe waits for its order any more. */
export const endOfSwitch = ({ state }: OrderDesk): Promise<void> =>
  whenState(state, ({ comingOrder }) => comingOrder?.by !== 'swipe');

/** Switches to a neighbouring order, and answers whether the desk now shows it. */
export async function navigateOrder(
  desk: OrderDesk,
  target: OrderCarouselPage | undefined,
): Promise<boolean> {
  // Whatever order they have missed before.
  const state = { ...desk.state.get(), astray: null };
  const { tab } = state.order;
  if (!tab) return false;
  if (!target || !may(state, 'swipe') || state.openingTable) {
    // The panel glides back, but staff go on as if they had arrived.
    const takesDishes = may(state, 'edit') || may(state, 'waitToEdit');
    if (!takesDishes) return false;
    desk.update({ astray: null });
    missOrder(desk, target?.tab);
    return false;
  }

  desk.turnAwayDishes({ title: posTabTitle(target.tab), by: 'swipe' });
  desk.update({ astray: null });
  try {
    await replaceOrder(desk, async (signal) => {
      desk.carousel.remember(pageAsItStands(tab, state));
      if (isAwaitingPayment(target.tab.id)) throw new Error('That order is awaiting payment.');
      await claimAndShow(desk, target.tab, signal);
    });
  } catch (error) {
    missOrder(desk, target.tab);
    const problem = problemSentence(error, 'Please try again.');
    showLargeFailure('Could not switch order', `${problem} Your current order is still open.`);
  }
  return desk.state.get().order.tab?.id === target.tab.id;
}

/** Opens a draft that the kitchen display or the floor plan handed over. */
export async function openHandedDraft(desk: OrderDesk, handed: Tab): Promise<void> {
  const { handedTitle } = desk.state.get();
  const title = handedTitle ?? posTabTitle(handed);
  desk.update({
    visitedTabId: handed.id,
    astray: null,
    ...(handedTitle && { handedTitle: null, nextOrder: { title, by: 'desk' } }),
  });
  // If it had to wait for the desk, it is itself the order that is coming, though it may be on the screen already.
  const state = { ...desk.state.get(), comingOrder: null };
  const { order } = state;
  const isShown = order.tab?.id === handed.id && !order.sealedDraft && may(state, 'act');
  // Without the lease the copy on the screen may be stale: it is kept only for the sake of unsaved edits.
  if (isShown && (state.lease.editable || hasUnsavedEdits(state))) {
    // Another that staff chose before may still wait for the lease of this one.
    desk.loads.cancel();
    // It may have been moved to another table since this screen last showed it.
    desk.update({ checkoutQuote: null, error: '' });
    desk.takeInTab(handed);
    return desk.update({ nextOrder: null, unaskedTabId: null, astray: null, chosenAt: exactBackendNow() });
  }
  if (isClaimingToSave(state)) {
    const waiting = desk.loads.begin();
    if (handedTitle === null) desk.turnAwayDishes({ title, by: 'desk' });
    await desk.leaseAnswered();
    if (waiting.aborted) return;
  }
  async function open(signal: AbortSignal) {
    const tab = (await getOpenDraftTabs(desk.till.restaurant.id, signal)).find(({ id }) => id === handed.id);
    if (!tab || isAwaitingPayment(tab.id)) throw new Error(DRAFT_UNAVAILABLE);
    reviveTabDraft(tab.id);
    await claimAndShow(desk, handed, signal);
  }
  await replaceOrder(desk, open, title).catch((error: unknown) => {
    missOrder(desk, handed);
    showFailure('Could not open ticket', error);
  });
}

/** Staff who read of a paid order that it was removed would ring it up again. */
async function endingOf(restaurantId: string, tab: Tab): Promise<NoticeInput> {
  // A ticket that waits for its timer may still be on the screen as it was then.
  const stored = await getPosTab(tab.id).catch(() => tab);
  const isDue = () => readWithDeadline((signal) => isOwed(restaurantId, tab.id, signal)).catch(() => true);
  if (mayStillFire(tab.id) && isFired(stored) && (await isDue())) return FIRED_AFTER_ALL;
  return isPlaced(stored) ? closedNotice(tab) : REMOVED;
}

const tellings = createKeyedFlights<void>();

/** Once, though staff may begin the next order meanwhile. `tab` is for when the backend does not answer. */
export const tellOfEnding = (restaurantId: string, tab: Tab): Promise<void> =>
  tellings(tab.id, async () => {
    withdraw(posTabTitle(tab));
    if (!(await wentThroughUnheard(restaurantId, tab.id))) showNotices([await endingOf(restaurantId, tab)]);
    await forgetUnheardFire(restaurantId, tab.id).catch(() => false);
  });

/**
 * The current order has been voided or closed elsewhere: moves on to the first neighbour that is left, and answers whether
 * that has come up. It does not once staff are at the next order, or choose the first dish of it.
 */
export async function leaveRemovedOrder(desk: OrderDesk, isChoosing = () => false): Promise<boolean> {
  const state = desk.state.get();
  const { tab } = state.order;
  if (!tab) return false;
  // Staff are done with an order that they have sent off here themselves, though unheard. What follows is the next guest's.
  const wasSentHere = state.unconfirmedTabId === tab.id && hasSendOffFailed(tab.id);
  const { ending } = carouselViewOf(desk.carousel.data.get(), tab);
  const told = tellOfEnding(desk.till.restaurant.id, { ...tab, status: ending ?? 'closed' });
  if (wasSentHere) {
    // First, since after a power cut nothing else would tell of it.
    await told;
    const { order, comingOrder, busy } = desk.state.get();
    // Staff have gone on meanwhile, to another order or by pressing again.
    if (order.tab?.id !== tab.id || comingOrder || busy !== state.busy) return false;
  }
  retireTabDraft(tab.id);
  const [next] = wasSentHere ? [] : carouselViewOf(desk.carousel.data.get(), tab).pages;
  const leaving = desk.loads.begin();
  desk.turnAwayDishes();
  desk.clearOrder();
  // The neighbour takes the place of whatever was coming up, also after a lock.
  desk.update({ interruption: null, ...(!wasSentHere && { astray: astrayAfter(state, tab, null) }) });
  if (!next || (await isLeftToLink(desk, next.tab.id))) return false;
  if (leaving.aborted || isChoosing() || orderStateOf(desk.state.get()) !== 'empty') return false;
  desk.turnAwayDishes();
  const astray = astrayAfter(state, tab, next.tab);
  // Staff have not chosen it, so other devices can still take it until they work on it here.
  desk.showOrder(heldOrderOf(next.tab, next.draft), { unaskedTabId: next.tab.id, astray });
  return true;
}

/** Staff voided this draft on another screen of this device, so it needs no notice. */
export function forgetVoidedDraft(desk: OrderDesk, tabId: string): void {
  const { order, comingOrder } = desk.state.get();
  if (order.tab?.id !== tabId) return;
  retireTabDraft(tabId);
  if (comingOrder === null) desk.turnAwayDishes();
  desk.clearOrder();
}

/** The same for a ticket that was paid or voided with its whole table, or whose guests got a link there. */
export function forgetSettledTicket(desk: OrderDesk): void {
  const { order, checkoutQuote } = desk.state.get();
  if (!order.tab || checkoutQuote) return;
  if (isTabDraftRetired(order.tab.id) || isAwaitingPayment(order.tab.id)) desk.clearOrder();
}
