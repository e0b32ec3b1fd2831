import { startWalkIn } from '@/app/session/data/handOffs';
import type { DeliveryDetails, NewOrderType, OrderType } from '@/delivery/model/tabTypes';
import { changeTabOrderType, createQsrTab, getEarlierTabs } from '@/tabs/data/posTabDrafts';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import { EMPTY_ORDER } from '../../model/heldOrder';
import type { Tab } from '../../model/tab';
import { posTabTitle } from '../../model/tabTitles';
import { releaseUnawaited } from '../lease/leaseCalls';
import { notOpened } from './astray';
import { handedOver } from './handOver';
import type { OrderDesk } from './orderDesk';
import { isClaimingToSave, may, orderStateOf } from './orderState';

function openTab(
  { till }: OrderDesk,
  fulfillmentType: OrderType,
  deliveryDetails?: DeliveryDetails,
): Promise<Tab> {
  const { restaurant, register, staff } = till;
  const at = { restaurantId: restaurant.id, registerId: register.id, staffId: staff.id };
  return createQsrTab({ ...at, fulfillmentType, deliveryDetails });
}

/** Opens a takeaway tab for the lines that are on the screen already. Calls made meanwhile share that tab. */
export async function ensureActiveTab(desk: OrderDesk): Promise<void> {
  if (desk.state.get().order.tab) return;
  const tab = await openTab(desk, 'to_go');
  const { order } = desk.state.get();
  if (!order.tab) desk.update({ order: { ...order, tab }, ownTabId: tab.id });
}

/** Staff who have gone to another screen meanwhile are not moved. */
function findTable({ state }: OrderDesk, tab?: Tab) {
  if (state.get().isActive) startWalkIn(tab);
}

function assertIdle(desk: OrderDesk) {
  if (!may(desk.state.get(), 'act')) throw new Error('Wait for the current tab to finish loading or saving.');
}

/** Customers who call again want a change, and staff could take the new, empty order for the one they have placed. */
async function tellOfEarlierOrder({ till }: OrderDesk, tab: Tab): Promise<void> {
  const earlier = (await getEarlierTabs(till.restaurant.id, tab)).at(-1);
  if (!earlier) return;
  const title = `${posTabTitle(earlier)} has already been ordered`;
  const message = 'That order stays as it is. This is another one: add only what is new.';
  showNotices([{ kind: 'info', size: 'large', title, message }]);
}

/** Leaves the current order, saved, for a new one. Full service is the floor plan's to open. */
export async function createOrder(
  desk: OrderDesk,
  choice: NewOrderType,
  details?: DeliveryDetails,
): Promise<void> {
  // A call can also be taken over a confirmation, which is then done with.
  if (orderStateOf(desk.state.get()) === 'paid') desk.clearOrder();
  assertIdle(desk);
  desk.turnAwayDishes({ title: 'The new order', by: 'desk' });
  const { staff } = desk.till;
  await desk.whileBusy(async () => {
    if (isClaimingToSave(desk.state.get())) await desk.leaseAnswered();
    const { order, lease } = desk.state.get();
    const saved = desk.flushTabDraft({ skipUnchanged: true });
    desk.update({ loading: true, error: '' });
    try {
      await saved;
      if (choice === 'dine_in_full_service') return findTable(desk);
      const tab = await openTab(desk, choice, details);
      desk.showOrder(
        { ...EMPTY_ORDER, tab },
        {
          ownTabId: tab.id,
          // A call can be taken over an open checkout, whose frozen lines belong to the order being left.
          checkoutQuote: null,
        },
      );
      if (order.tab && lease.editable) releaseUnawaited(order.tab.id);
      if (details) tellOfEarlierOrder(desk, tab).catch(() => undefined);
    } catch (error) {
      desk.turnAwayDishes();
      // Once its dialog is closed, staff have the last guest's order before them.
      if (order.tab) desk.update({ astray: notOpened('The new order') });
      throw error;
    } finally {
      // Somebody else may have unlocked the till meanwhile.
      const change = handedOver({ ...desk.state.get(), nextOrder: null }, staff, desk.till.staff);
      // Together, so that the new order is drawn once.
      desk.update({ ...change, loading: false, busy: false, nextOrder: null });
    }
  });
}

/** Changes the current order's type. Full service has the floor plan find it a table. */
export async function convertOrder(
  desk: OrderDesk,
  choice: NewOrderType,
  details?: DeliveryDetails,
): Promise<void> {
  assertIdle(desk);
  const { tab } = desk.state.get().order;
  if (!tab) throw new Error('Select a tab first.');
  // At the press: staff who go on with its dishes would tap them on the floor. The desk saves it behind that.
  if (choice === 'dine_in_full_service') return findTable(desk, tab);
  await desk.whileBusy(async () => {
    await desk.flushTabDraft();
    const changed = await desk.sendForTab(tab.id, () =>
      changeTabOrderType(desk.till.restaurant.id, tab.id, choice, details),
    );
    if (desk.state.get().order.tab?.id === tab.id)
      desk.changeOrder({ tab: changed, deliveryFeeRemoved: false });
  });
}

export function moveQuickTab(desk: OrderDesk): Promise<void> {
  return convertOrder(desk, 'dine_in_full_service').catch((error: unknown) =>
    showFailure('Could not move quick tab', error),
  );
}
