import type { StaffMember } from '@/app/session/model/register';
import { releaseUnawaited } from '../lease/leaseCalls';
import { astrayAfterHandOver } from './astray';
import { type DeskTill, NEXT_ORDER } from './deskState';
import { createOrderDesk, type OrderDesk } from './orderDesk';
import { serveWaitingDishes } from './orderEdits';
import { hasUnsavedEdits, isUnsettled } from './orderState';

const desks = new Map<string, OrderDesk>();

/** Somebody else may have unlocked the till. Whoever was at its order may go on with that at another one. */
function handOver({ state, till, update }: OrderDesk, staff: StaffMember) {
  if (staff.id === till.staff.id) return;
  const { order, astray, nextOrder } = state.get();
  const { tab } = order;
  // They have not chosen the one that is coming.
  update({ astray: astrayAfterHandOver(state.get(), till.staff, staff), nextOrder: nextOrder && NEXT_ORDER });
  // Others have only looked at it since, and it is theirs again.
  if (tab && astray?.server?.id === staff.id) return update({ ownTabId: tab.id, unaskedTabId: null });
  if (!tab || isUnsettled(state.get()) || hasUnsavedEdits(state.get())) return;
  update({ ownTabId: null });
  releaseUnawaited(tab.id);
}

/** The location's one desk. It outlives the order screen, which every lock removes, and so do the orders that it sends. */
export function orderDeskAt(till: DeskTill): OrderDesk {
  const { id } = till.restaurant;
  const known = desks.get(id);
  if (known) handOver(known, till.staff);
  if (known) Object.assign(known.till, till);
  const desk = known ?? createOrderDesk({ ...till });
  if (!known) serveWaitingDishes(desk);
  desks.set(id, desk);
  return desk;
}
