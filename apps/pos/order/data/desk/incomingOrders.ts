import { draftToOpen, voidedDraftId } from '@/app/session/data/handOffs';
import { joined, type Unsubscribe } from '@/lib/listeners';
import type { ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { paymentToResume, pendingLinks } from '@/payments/data/links/pendingLinks';
import type { Tab } from '../../model/tab';
import { posTabTitle } from '../../model/tabTitles';
import { notOpened, openedLate } from './astray';
import { resumeCheckout } from './checkout';
import { NEXT_ORDER } from './deskState';
import type { OrderDesk } from './orderDesk';
import { resumeCurrentTab } from './resumedOrder';
import { forgetVoidedDraft, openHandedDraft } from './switchingOrders';

function incomingOf({ till, state }: OrderDesk) {
  const sources: ReadableStore<unknown>[] = [
    draftToOpen,
    paymentToResume,
    voidedDraftId,
    pendingLinks,
    state,
  ];
  const here = <Request extends { restaurantId: string }>(request: Request | null) =>
    request?.restaurantId === till.restaurant.id ? request : null;
  return {
    get() {
      const { busy, interruption } = state.get();
      // Until the stored links are known, any tab may be one that a customer is about to pay.
      const mayOpenTabs = pendingLinks.get().ready;
      return {
        handed: here(draftToOpen.get()),
        resumed: here(paymentToResume.get()),
        voidedId: voidedDraftId.get(),
        mayOpenTabs,
        // A fire or a void that is still under way would end by clearing whatever order had been opened meanwhile.
        mayReplace: mayOpenTabs && !busy && interruption === null,
      };
    },
    subscribe(listener: () => void): Unsubscribe {
      return joined(sources.map((source) => source.subscribe(listener)));
    },
  };
}

/** From when another screen asks for an order, dishes wait for that one. */
function expectHanded(desk: OrderDesk, handed: ReturnType<typeof draftToOpen.get>): void {
  const { order, busy, comingOrder, nextOrder, interruption, handedTitle } = desk.state.get();
  if (handed && !handed.hasFailed) {
    const mustWait = !handed.tab || busy || comingOrder !== null || interruption !== null;
    const isTheirs = handed.staffId === desk.till.staff.id;
    // A colleague may have been waiting for it since before the lock.
    const awaited = isTheirs ? (mustWait ? handed.title : handedTitle) : null;
    if (awaited !== handedTitle) desk.awaitHandedOrder(awaited);
    return;
  }
  if (handedTitle !== null) desk.awaitHandedOrder(null);
  if (!handed) return;
  const isShown = order.tab !== null && posTabTitle(order.tab) === handed.title;
  // Whatever is still to come was chosen before it.
  if (!isShown) desk.update({ astray: notOpened(handed.title), nextOrder: nextOrder && NEXT_ORDER });
  draftToOpen.clear();
}

type Handed = { tab: Tab; isLate?: boolean; staffId: string | undefined };

async function openHanded(desk: OrderDesk, { tab, isLate, staffId }: Handed): Promise<void> {
  const { tab: left } = desk.state.get().order;
  await openHandedDraft(desk, tab);
  const { tab: shown } = desk.state.get().order;
  const isUnexpected = isLate || staffId !== desk.till.staff.id;
  if (isUnexpected && left?.id !== tab.id && shown?.id === tab.id)
    desk.update({ astray: openedLate(posTabTitle(shown)) });
}

/** Opens the day's current order first; then whatever other screens hand over, and forgets what they void. */
export function receiveOrders(desk: OrderDesk, changedUnasked?: () => void): Unsubscribe {
  const incoming = incomingOf(desk);
  return joined([
    storeEffect(
      incoming,
      ({ handed }) => [handed],
      ({ handed }) => void expectHanded(desk, handed),
    ),
    storeEffect(
      incoming,
      ({ mayOpenTabs }) => [mayOpenTabs],
      ({ mayOpenTabs }) => (mayOpenTabs ? resumeCurrentTab(desk, changedUnasked) : undefined),
    ),
    storeEffect(
      incoming,
      ({ handed, mayReplace }) => [handed, mayReplace],
      ({ handed, mayReplace }, signal) => {
        if (!handed?.tab || !mayReplace) return undefined;
        // After a lock it is opened again.
        const opening = openHanded(desk, { ...handed, tab: handed.tab });
        void opening.then(() => signal.aborted || draftToOpen.clear());
        return undefined;
      },
    ),
    storeEffect(
      incoming,
      ({ resumed, mayReplace }) => [resumed, mayReplace],
      ({ resumed, mayReplace }) => {
        // An order that is in the kitchen already has a checkout of its own.
        if (!resumed || resumed.tab.deferredOrderId || !mayReplace) return undefined;
        paymentToResume.clear();
        void resumeCheckout(desk, resumed);
        return undefined;
      },
    ),
    storeEffect(
      incoming,
      ({ voidedId }) => [voidedId],
      ({ voidedId }) => void (voidedId && forgetVoidedDraft(desk, voidedId)),
    ),
  ]);
}
