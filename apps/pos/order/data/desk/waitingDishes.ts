import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import { groupBy } from '@/lib/collections';
import { showLastingNotice } from '@/ui/notices/showNotices';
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

/** By now staff may look elsewhere. All that one order has missed is told at once, so as not to cover the menu. */
export function announceStrayDishes(dishes: readonly WaitingDish[]): void {
  for (const [orderTitle, missed] of groupBy(dishes, (dish) => dish.orderTitle)) {
    const titles = missed.map(({ line }) => line.title).join(', ');
    const tabId = missed[0]?.tabId;
    const [were, they] = missed.length > 1 ? ['were', 'They'] : ['was', 'It'];
    const title = `${titles} ${were} not added`;
    const message = tabId ? `${they} came too late for ${orderTitle}.` : `${orderTitle} did not open.`;
    showLastingNotice({ kind: 'error', title, message, order: tabId ?? undefined });
  }
}
