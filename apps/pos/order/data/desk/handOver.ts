import type { StaffMember } from '@/app/session/model/register';
import { posTabTitle } from '../../model/tabTitles';
import { releaseUnawaited } from '../lease/leaseCalls';
import { astrayOnReturn, leftBy } from './astray';
import { type DeskState, NEXT_ORDER, type Place } from './deskState';
import type { OrderDesk } from './orderDesk';
import { isKnownStored, orderStateOf } from './orderState';

// Waiters share a till. Whoever unlocks it finds the last one's order there, and must not take it for their own.

function titleToHandOver({ order, nextOrder }: DeskState): string | null {
  if (order.tab) return posTabTitle(order.tab);
  // It may still be opening.
  return order.lines.length > 0 || nextOrder?.title ? 'a new order' : null;
}

/** Whoever was at the order on the screen, if `last` had the till until now. One that has come up by itself is nobody's. */
function waiterOf({ order, astray, unaskedTabId, places }: DeskState, last: StaffMember): StaffMember | null {
  if (astray?.server) return astray.server;
  const { tab } = order;
  if (!tab || tab.id !== unaskedTabId) return last;
  return places.findLast((place) => place.tab?.id === tab.id)?.staff ?? null;
}

function withPlace(places: readonly Place[], place: Place): readonly Place[] {
  const others = places.filter(({ staff }) => staff.id !== place.staff.id);
  return place.tab || place.astray ? [...others, place] : others;
}

/** What `staff` have to read before they go on where `last` had the till. Nothing changes if that was them. */
export function handedOver(state: DeskState, last: StaffMember, staff: StaffMember): Partial<DeskState> {
  if (staff.id === last.id) return {};
  const { order, astray } = state;
  const { tab } = order;
  const title = titleToHandOver(state);
  const waiter = waiterOf(state, last);
  const left = { staff: last, tab: waiter?.id === last.id ? tab : null, astray };
  // Who has yet to read whose order it is was at none.
  const places = astray?.server ? state.places : withPlace(state.places, left);
  if (title !== null && waiter && waiter.id !== staff.id) return { astray: leftBy(waiter, title), places };
  const place = places.find((each) => each.staff.id === staff.id);
  return {
    astray: place ? astrayOnReturn(place, order) : null,
    places,
    // Others have only looked at it since.
    ...(tab && waiter && { ownTabId: tab.id, unaskedTabId: null }),
  };
}

/** Called before `staff` have the till. */
export function handOver({ state, till, update }: OrderDesk, staff: StaffMember): void {
  if (staff.id === till.staff.id) return;
  const { nextOrder } = state.get();
  // They have not chosen the one that is coming.
  update({ ...handedOver(state.get(), till.staff, staff), nextOrder: nextOrder && NEXT_ORDER });
}

/** The order that its waiter has left here for a colleague to find, once all of it is saved. Null once it is free. */
export function leftOrderOf(state: DeskState): Omit<Place, 'astray'> | null {
  const { astray, order, unaskedTabId } = state;
  if (!astray?.server || !order.tab || order.tab.id === unaskedTabId) return null;
  const isSettled = ['editable', 'watching'].includes(orderStateOf(state)) && isKnownStored(state);
  return isSettled ? { staff: astray.server, tab: order.tab } : null;
}

/** Its waiter may go on with it at another till, or be at it there already. */
export function freeLeftOrder({ state, lock, update }: OrderDesk): undefined {
  const left = leftOrderOf(state.get());
  if (!left?.tab) return;
  const { id } = left.tab;
  const { places } = state.get();
  lock.forget();
  const isKnown = places.some(({ staff, tab }) => staff.id === left.staff.id && tab?.id === id);
  // It may have opened only after they had gone.
  update({
    ownTabId: null,
    unaskedTabId: id,
    places: isKnown ? places : withPlace(places, { ...left, astray: null }),
  });
  releaseUnawaited(id, () => state.get().unaskedTabId === id);
}
