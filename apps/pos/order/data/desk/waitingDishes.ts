import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import { showLastingNotice } from '@/ui/notices/showNotices';
import { posTabTitle } from '../../model/tabTitles';
import { type DeskFacts, UNNAMED_ORDER, type WaitingDish } from './deskState';

/** A dish for the order that staff have before them, or have just chosen. */
export function waitingDishOf(facts: DeskFacts, line: TabDraftItem, mergeable: boolean): WaitingDish {
  const { comingOrder } = facts;
  const tab = comingOrder === null ? facts.order.tab : null;
  const orderTitle = comingOrder?.title ?? (tab ? posTabTitle(tab) : UNNAMED_ORDER);
  return { line, mergeable, tabId: tab?.id ?? null, orderTitle, mayBeForNext: facts.busy };
}

/** By now staff may look elsewhere. */
export function announceStrayDishes(dishes: readonly WaitingDish[]): void {
  for (const { line, tabId, orderTitle } of dishes) {
    const title = `${line.title} was not added`;
    const message = tabId ? `It came too late for ${orderTitle}.` : `${orderTitle} did not open.`;
    showLastingNotice({ kind: 'error', title, message, order: tabId ?? undefined });
  }
}
