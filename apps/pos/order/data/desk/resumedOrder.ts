import { keepTrying } from '@/app/backend/keepTrying';
import { backendNow } from '@/lib/backendTime';
import { errorMessage } from '@/lib/errors';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { storeEffect } from '@/lib/storeEffect';
import { createTimer } from '@/lib/timer';
import { isAwaitingPayment } from '@/payments/data/links/pendingLinks';
import { announceLinkedOrder } from '@/payments/data/paymentNotices';
import { onAppStateChange } from '@/platform/appState';
import { getActiveDayDraftTabs, getCurrentQsrTab, getPosTab, getPosTabDraft } from '@/tabs/data/posTabDrafts';
import { retireTabDraft, reviveTabDraft } from '@/tabs/data/tabDraftWrites';
import { EMPTY_ORDER } from '../../model/heldOrder';
import type { Tab } from '../../model/tab';
import { posTabTitle } from '../../model/tabTitles';
import { astrayAfter, hasOpened, stillOpen } from './astray';
import { leaveScreen } from './deskAtWork';
import type { DeskState } from './deskState';
import { bringBackOrder, takeUpLeftOrder } from './leftOrder';
import type { OrderDesk } from './orderDesk';
import { openTabForLines } from './orderEdits';
import { hasUnsavedEdits, orderStateOf } from './orderState';
import { isLeftToLink, replaceOrder, tellOfEnding } from './switchingOrders';

// Which order the screen comes up with after a lock or a restart.

/** What was on the screen last night is nobody's order in the morning. */
const LONGEST_ORDER_MS = 4 * 60 * 60_000;

const isLongAgo = (time: number) => backendNow() - time > LONGEST_ORDER_MS;

const isLeftLongAgo = ({ interruption }: DeskState) => interruption !== null && isLongAgo(interruption.at);

/** The day's first counter order. A day that nobody has closed still has last night's: it only comes to be saved. */
async function firstOrder({ restaurant, register, staff }: OrderDesk['till'], unsavedId?: string) {
  const at = { restaurantId: restaurant.id, registerId: register.id, staffId: staff.id };
  const tab = await getCurrentQsrTab(at);
  // Sent off here once, a ticket can have been taken back elsewhere, and be a takeaway by now.
  if (tab) reviveTabDraft(tab.id);
  return tab && (tab.id === unsavedId || !isLongAgo(Date.parse(tab.updatedAt))) ? tab : null;
}

/** The desk as it was before, with whether its order was left overnight or still has something to save. */
type LeftDesk = { state: DeskState; isAbandoned: boolean; isUnsaved: boolean; wasJustLocked: boolean };

const isOurs = (desk: OrderDesk, tab: Tab) => tab.id === desk.state.get().ownTabId;

/** With what has become of the order from before, where that is not it. */
async function orderToResume(
  desk: OrderDesk,
  { state, isAbandoned, isUnsaved }: LeftDesk,
  signal: AbortSignal,
): Promise<{ tab: Tab | null; ending?: string }> {
  const { tab: left } = state.order;
  // Staff go on with the order that a lock has interrupted, whatever other tills have done meanwhile.
  const stored = left && !isAbandoned ? await getPosTab(left.id, signal) : null;
  const open = stored?.status === 'open' ? stored : null;
  const wasChosen = stored !== null && state.unaskedTabId !== stored.id;
  if (wasChosen && !open) {
    void tellOfEnding(desk.till.restaurant.id, stored);
    // As it leaves the screen it would else be followed as one that may still fire, and told of again.
    retireTabDraft(stored.id);
  }
  const tab = open ?? (await firstOrder(desk.till, isUnsaved ? left?.id : undefined));
  const isLinked = tab !== null && (open ? desk.isLinkNews(tab.id) : isLeftToLink(desk, tab.id));
  if (!(await isLinked)) return { tab };
  if (wasChosen && open) announceLinkedOrder(posTabTitle(open));
  return { tab: null, ...(open && { ending: 'is awaiting payment' }) };
}

async function showOrderToResume(
  desk: OrderDesk,
  before: LeftDesk,
  changedUnasked: () => void,
  signal: AbortSignal,
): Promise<void> {
  const { tab: left } = before.state.order;
  const { tab, ending } = await orderToResume(desk, before, signal);
  // It comes up all the same, and its changes are still to be saved.
  if (before.isUnsaved && tab && tab.id === left?.id) return;
  const draft = tab && !isAwaitingPayment(tab.id) ? await getPosTabDraft(tab.id, signal) : null;
  if (signal.aborted) return;
  // Remembered as stored, so that dishes which are added before the lease comes can join what others have added.
  const isChosen =
    tab && (isOurs(desk, tab) || (tab.id === left?.id && tab.id !== before.state.unaskedTabId));
  if (tab && draft) desk.showStored({ tab, draft }, isChosen ? null : tab.id);
  else desk.showOrder(EMPTY_ORDER);
  // What staff have tapped since the unlock was meant for what they still saw then.
  const { tab: shown } = desk.state.get().order;
  if (shown?.id === left?.id) return;
  desk.turnAwayDishes();
  // Another that they chose may have failed to open meanwhile.
  let { astray } = desk.state.get();
  if (shown && hasOpened(astray, shown)) astray = null;
  // They had done with the last guests, and the next dish is for others.
  else if (shown && !left && before.wasJustLocked) astray ??= stillOpen(posTabTitle(shown));
  if (left && !before.isAbandoned) astray = astrayAfter({ ...before.state, astray }, left, shown, ending);
  desk.update({ astray });
  if (astray === null) changedUnasked();
}

/**
 * Resumes the order from before a lock, or else the day's first counter order, if there is one. Staff have not chosen
 * that one: `changedUnasked` is called as it comes up.
 */
export async function loadCurrentTab(desk: OrderDesk, changedUnasked = () => {}): Promise<void> {
  const taking = desk.loads.begin();
  if (desk.state.get().interruption?.by === 'power cut') await bringBackOrder(desk);
  const isUnsaved = await takeUpLeftOrder(desk, taking);
  if (taking.aborted) return;
  const isAbandoned = isLeftLongAgo(desk.state.get());
  const wasJustLocked = desk.state.get().interruption !== null && !isAbandoned;
  if (isUnsaved && !isAbandoned) {
    desk.update({ interruption: null, loading: false, nextOrder: null });
    if (desk.state.get().order.lines.length > 0) await openTabForLines(desk);
    return;
  }
  desk.update({ interruption: null, ...(isAbandoned && { astray: null, places: [] }) });
  // An order that another screen hands over was only waiting for this.
  if (taking.aborted) return;
  const state = desk.state.get();
  const { tab } = state.order;
  async function resume(signal: AbortSignal) {
    try {
      await showOrderToResume(desk, { state, isAbandoned, isUnsaved, wasJustLocked }, changedUnasked, signal);
    } catch (error) {
      // Staff can go on with the order from before the lock: its lease is asked for until there is an answer.
      if (tab && !isAbandoned) return;
      if (!signal.aborted) desk.showOrder(EMPTY_ORDER);
      throw error;
    }
  }
  await replaceOrder(desk, resume).catch((error: unknown) =>
    desk.update({ error: errorMessage(error, 'The QSR tab could not be loaded.') }),
  );
}

/** The same, and after a failure again until it succeeds, unless staff have moved on from that meanwhile. */
function keepResuming(desk: OrderDesk, changedUnasked?: () => void): Unsubscribe {
  const life = new AbortController();
  let hasFailed = false;
  let lastOwnTabId: string | null = null;
  const isStillWanted = () => {
    const state = desk.state.get();
    const isLeftEmpty = orderStateOf(state) === 'empty' && state.astray === null;
    return !life.signal.aborted && isLeftEmpty && state.ownTabId === lastOwnTabId;
  };

  async function attempt() {
    if (hasFailed) {
      // Asked quietly first: a load locks the panel, which must not happen at every attempt.
      if (isStillWanted()) await getActiveDayDraftTabs(desk.till.restaurant.id);
      if (!isStillWanted()) return;
    }
    await loadCurrentTab(desk, changedUnasked);
    const { error, ownTabId } = desk.state.get();
    hasFailed = error !== '';
    lastOwnTabId = ownTabId;
    if (hasFailed) throw new Error(error);
  }

  keepTrying(attempt, life.signal, () => {});
  return () => life.abort();
}

/** The same whenever the screen comes up. A till that nobody locks overnight, lit or asleep, begins anew by itself. */
export function resumeCurrentTab(desk: OrderDesk, changedUnasked?: () => void): Unsubscribe {
  let stopResuming = keepResuming(desk, changedUnasked);
  let leftAt = backendNow();
  const untouched = createTimer();
  function beginAnew(since: number) {
    stopResuming();
    leaveScreen(desk, since);
    stopResuming = keepResuming(desk, changedUnasked);
  }
  return joined([
    onAppStateChange((active) => {
      if (!active) leftAt = backendNow();
      else if (isLongAgo(leftAt)) beginAnew(leftAt);
    }),
    storeEffect(
      desk.state,
      ({ order }) => [order],
      ({ order }) => {
        // Not by the clock, which may be put right while staff are at the order.
        const wait = () =>
          untouched.start(LONGEST_ORDER_MS, () =>
            hasUnsavedEdits(desk.state.get()) ? wait() : beginAnew(0),
          );
        if (order.tab) wait();
        return untouched.cancel;
      },
    ),
    () => stopResuming(),
  ]);
}
