import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import { groupBy } from '@/lib/collections';
import { showNotices } from '@/ui/notices/showNotices';
import { posTabTitle } from '../../model/tabTitles';
import { type DeskState, UNNAMED_ORDER, type WaitingDish } from './deskState';

/** A dish for the order that staff have before them, or have just chosen. */
export function waitingDishOf(state: DeskState, line: TabDraftItem, mergeable: boolean): WaitingDish {
  const { comingOrder, busy } = state;
  const { tab } = state.order;
  // Right after an unlock the panel still names the order from before.
  const orderTitle = comingOrder?.title ?? (tab ? posTabTitle(tab) : UNNAMED_ORDER);
  return { line, mergeable, tabId: (!comingOrder && tab?.id) || null, orderTitle, mayBeForNext: busy };
}

/** Names each, also one that was tapped twice: staff ring up again what they read. */
export function notAdded(dishes: readonly WaitingDish[]): string {
  const titles = dishes.map(({ line }) => line.title).join(', ');
  return `${titles} ${dishes.length > 1 ? 'were' : 'was'} not added`;
}

/** By now staff may look elsewhere. All that one order has missed is told at once, so as not to cover the menu. */
export function announceStrayDishes(dishes: readonly WaitingDish[]): void {
  for (const [orderTitle, missed] of groupBy(dishes, (dish) => dish.orderTitle)) {
    const tabId = missed[0]?.tabId;
    const they = missed.length > 1 ? 'They' : 'It';
    const message = tabId ? `${they} came too late for ${orderTitle}.` : `${orderTitle} did not open.`;
    // By its dish, since another order that is still to open may have missed the same.
    showNotices([
      { kind: 'error', lasting: true, title: notAdded(missed), message, key: missed[0]?.line.id },
    ]);
  }
}
