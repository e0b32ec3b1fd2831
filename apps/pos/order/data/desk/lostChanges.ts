import type { Tab } from '@/tabs/model/tab';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { posTabTitle } from '@/tabs/model/tabTitles';
import { showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import { type DeskState, missingLines } from './deskState';

/** What the backend lacks of an order: these dishes, and whether it is more than that. */
type Changes = { dishes: readonly TabDraftItem[]; hasMore: boolean };

export const unsavedChanges = (state: DeskState): Changes => ({
  dishes: missingLines(state),
  hasMore: state.isUnsaved,
});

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

/** The order takes no more changes. */
export function tellOfLostChanges(
  tab: Tab,
  { dishes, hasMore }: Changes,
  reason = `${posTabTitle(tab)} has been paid, sent off or voided.`,
): void {
  if (dishes.length > 0) tellOfMissing(dishes, reason);
  else if (hasMore) tellOfUnsavedChanges(tab);
}
