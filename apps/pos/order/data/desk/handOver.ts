import type { StaffMember } from '@/app/session/model/register';
import { isTableTicket } from '../../model/tab';
import { posTabTitle } from '../../model/tabTitles';
import { releaseUnawaited } from '../lease/leaseCalls';
import { leftBy } from './astray';
import { type Astray, type DeskState, NEXT_ORDER } from './deskState';
import type { OrderDesk } from './orderDesk';
import { isKnownStored, orderStateOf } from './orderState';

// Waiters share a till. Whoever unlocks it finds the last one's order there, and must not take it for their own.

function titleToHandOver({ order, nextOrder }: DeskState): string | null {
  if (order.tab) return posTabTitle(order.tab);
  // It may still be opening.
  return order.lines.length > 0 || nextOrder?.title ? 'a new order' : null;
}

/** What `staff` have yet to read before they go on with the order that `last` had before them. */
export function astrayAfterHandOver(state: DeskState, last: StaffMember, staff: StaffMember): Astray | null {
  const { order, unaskedTabId, astray } = state;
  const { tab } = order;
  const title = titleToHandOver(state);
  // One that had come up by itself was nobody's.
  const server = astray?.server ?? (tab && tab.id === unaskedTabId ? staff : last);
  if (title !== null && server.id !== staff.id) return leftBy(server, title);
  if (!astray?.server) return astray;
  // It may have been moved to another table since they left it.
  const { server: _, ...moved } = astray;
  return tab && isTableTicket(tab) && moved.formerTitle !== title ? moved : null;
}

/** Called before `staff` have the till. */
export function handOver({ state, till, update }: OrderDesk, staff: StaffMember): void {
  if (staff.id === till.staff.id) return;
  const { order, astray, nextOrder } = state.get();
  const { tab } = order;
  // They have not chosen the one that is coming.
  update({ astray: astrayAfterHandOver(state.get(), till.staff, staff), nextOrder: nextOrder && NEXT_ORDER });
  // Others have only looked at it since, and it is theirs again.
  if (tab && astray?.server?.id === staff.id) update({ ownTabId: tab.id, unaskedTabId: null });
}

/** The order that its waiter has left here for a colleague to find, once all of it is saved. Null once it is free. */
export function leftTabId(state: DeskState): string | null {
  const { astray, order, unaskedTabId } = state;
  if (!astray?.server || !order.tab || order.tab.id === unaskedTabId) return null;
  const isSettled = ['editable', 'watching'].includes(orderStateOf(state)) && isKnownStored(state);
  return isSettled ? order.tab.id : null;
}

/** Its waiter may go on with it at another till, or be at it there already. */
export function freeLeftOrder({ state, lock, update }: OrderDesk): undefined {
  const tabId = leftTabId(state.get());
  if (!tabId) return;
  lock.forget();
  update({ ownTabId: null, unaskedTabId: tabId });
  releaseUnawaited(tabId, () => state.get().unaskedTabId === tabId);
}
