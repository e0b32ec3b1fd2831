import { backendNow } from '@/lib/backendTime';
import type { Unsubscribe } from '@/lib/listeners';
import { wentThroughUnheard } from '@/payments/data/checkouts/unsettledCheckouts';
import { createOwedPrints, mayStillArrive, type Owed } from '@/payments/data/owedPrints';
import { announceLateOrder } from '@/payments/data/paymentNotices';
import { loadTabOutcome } from '@/payments/data/placedOrders';
import { isUnpaid } from '@/payments/model/placedOrder';
import { getPosTab } from '@/tabs/data/posTabDrafts';
import { expectLateFire, mayStillFire } from '@/tabs/data/tabCalls';
import { isTabDraftRetired } from '@/tabs/data/tabDraftWrites';
import { isSealed, type Tab } from '../../model/tab';
import { posTabTitle } from '../../model/tabTitles';

/** An order that left the screen while a fire of it could still arrive: staff believe that it is open. */
type UnheardFire = Owed & { tabId: string; title: string; leftAt: number };

const unheardFires = createOwedPrints<UnheardFire>({
  keyPrefix: 'korvel.left-orders.v1',
  idOf: ({ tabId }) => tabId,
  isValid: ({ tabId, title, leftAt }) =>
    typeof tabId === 'string' && typeof title === 'string' && typeof leftAt === 'number',
  unreadable: {
    title: 'Unconfirmed tickets could not be read',
    message:
      'A ticket may have reached the kitchen after all. Check Expedite before submitting an order again.',
  },
});

/** Once paid, it is no news: whoever took the money knows of it. */
export async function isOwed(restaurantId: string, tabId: string, signal: AbortSignal): Promise<boolean> {
  const outcome = await loadTabOutcome(restaurantId, tabId, signal);
  return outcome.state === 'placed' && isUnpaid(outcome.order);
}

/** Tells of them if they are in the kitchen after all, or else staff would ring them up again. */
export const watchUnheardFires = (restaurantId: string): Unsubscribe =>
  unheardFires.watch(restaurantId, async ({ tabId, title, leftAt }, signal) => {
    const isEarly = mayStillArrive(leftAt);
    const tab = await getPosTab(tabId, signal);
    if (!isSealed(tab)) return isEarly ? null : {};
    const isTimed = tab.status === 'open';
    const isNews =
      isTimed ||
      (!(await wentThroughUnheard(restaurantId, tabId)) && (await isOwed(restaurantId, tabId, signal)));
    return isNews ? { tell: () => announceLateOrder(title, isTimed) } : {};
  });

/** Staff know of it by now. Answers whether it was on record. */
export const forgetUnheardFire = async (restaurantId: string, tabId: string): Promise<boolean> =>
  (await unheardFires.change(restaurantId, tabId, () => undefined)) !== undefined;

/** Called as an order leaves the screen for the next one, or for none. */
export function followUnheardFire(restaurantId: string, left: Tab | null, next: Tab | null): void {
  const isLeft = left !== null && left.id !== next?.id && !isTabDraftRetired(left.id);
  const changes = [
    next && forgetUnheardFire(restaurantId, next.id).then((wasKnown) => wasKnown && expectLateFire(next.id)),
    isLeft &&
      mayStillFire(left.id) &&
      unheardFires.keep({ restaurantId, tabId: left.id, title: posTabTitle(left), leftAt: backendNow() }),
  ];
  Promise.all(changes).catch((error) => console.warn('[Order] Could not record the order', error));
}
