import type { DeskTill } from './deskState';
import { handOver } from './handOver';
import { createOrderDesk, type OrderDesk } from './orderDesk';
import { serveWaitingDishes } from './orderEdits';

const desks = new Map<string, OrderDesk>();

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
