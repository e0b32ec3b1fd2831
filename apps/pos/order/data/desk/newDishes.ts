import { isPosOffline, onPosReconnect } from '@/backend/posConnection';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { createTimer } from '@/lib/timer';
import { menuItemRow } from '@/menu/model/menuViews';
import type { DeskFacts } from './deskState';
import type { OrderDesk } from './orderDesk';

/** A menu is several reads in a row. On a slow line each takes seconds. */
export const MENU_PATIENCE_MS = 15_000;

/** Dishes for which the menu has been read again. One that it still lacks has been deleted. */
const soughtDishes = new Set<string>();

/** Another till has sold what this one's menu lacks, and here it would be charged without its tax. */
export const hasNewDish = ({ menu, order }: DeskFacts): boolean =>
  menu !== null && order.lines.some(({ itemId }) => !menuItemRow(menu, itemId) && !soughtDishes.has(itemId));

/** Nothing that is ordered is saved meanwhile. After that it is, whether or not the menu could be read. */
export function seekNewDishes({ neighbours: { menu }, state, update }: OrderDesk): Unsubscribe {
  const limit = createTimer();
  function end() {
    for (const { itemId } of state.get().order.lines) soughtDishes.add(itemId);
    update({});
  }
  // Without a connection nothing could be saved, so that time does not count.
  const wait = () => limit.start(MENU_PATIENCE_MS, () => isPosOffline() || end());
  wait();
  return joined([limit.cancel, onPosReconnect(wait), menu.onReload(end), menu.start()]);
}
