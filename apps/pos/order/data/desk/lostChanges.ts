import type { Tab } from '@/tabs/model/tab';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { posTabTitle } from '@/tabs/model/tabTitles';
import { showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import type { Changes } from './deskState';

/** Nowhere else could staff learn of it. */
export function tellOfMissing(lines: readonly TabDraftItem[], reason: string): void {
  if (lines.length === 0) return;
  const title = `${lines.map((line) => line.title).join(', ')} not added`;
  showNotices([{ kind: 'error', size: 'large', lasting: true, title, message: reason }]);
}

export const tellOfUnsavedChanges = (tab: Tab): void =>
  showLargeFailure(
    'Changes not saved',
    `The last changes to ${posTabTitle(tab)} could not be saved. Check the order.`,
  );

/** Of a fire that had gone unheard. */
export function tellOfArrival(): void {
  const message = 'It had been sent after all. Collect its payment on Expedite or at its table.';
  showNotices([{ kind: 'success', size: 'large', title: 'Ticket confirmed', message }]);
}

/** The order takes no more changes. */
export function tellOfLostChanges(tab: Tab, { dishes, hasMore }: Changes, refusal?: string): void {
  const order = posTabTitle(tab);
  const reason = refusal ? `${order}: ${refusal}` : `${order} has been paid, sent off or voided.`;
  tellOfMissing(dishes, reason);
  if (hasMore) tellOfUnsavedChanges(tab);
}
