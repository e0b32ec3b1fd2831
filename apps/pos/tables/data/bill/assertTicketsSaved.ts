import { getPosTabDraft } from '@/tabs/data/posTabDrafts';
import { isSetBack, rememberSavedTabDraft, tabsWithLateSave } from '@/tabs/data/tabDraftWrites';
import { findUnsavedDrafts, unsavedDrafts } from '@/tabs/data/unsavedDraft';
import { isSameDraft } from '@/tabs/model/tabDraft';
import { posTabTitle } from '@/tabs/model/tabTitles';
import type { SessionRef } from '../sessionParams';
import { loadSessionTickets } from '../sessionTicketApi';

/**
 * A table's bill is made of what is stored, and a discount on it changes the stored tickets. So this device first looks at
 * those that it has still to save, and at those that an unanswered save may have set back since. The bill leaves out an
 * empty ticket, so the table's own list is asked.
 */
export async function assertTicketsSaved(session: SessionRef, signal: AbortSignal): Promise<void> {
  const lateTabIds = tabsWithLateSave();
  if (unsavedDrafts.get().length === 0 && lateTabIds.length === 0) return;
  const tickets = await loadSessionTickets(session, signal);
  const unsaved = await findUnsavedDrafts(tickets.flatMap((ticket) => ticket.pos_tab_id ?? []));
  for (const { pos_tab_id: tabId, draftTab } of tickets) {
    const edited = unsaved.find(({ tab }) => tab.id === tabId);
    const tab = draftTab ?? edited?.tab;
    if (!tab || !(edited || lateTabIds.includes(tab.id))) continue;
    const stored = await getPosTabDraft(tab.id, signal);
    const title = posTabTitle(tab);
    if (!edited && isSetBack(tab.id, stored))
      throw new Error(
        `${title} has lost its last changes. Check its dishes in Order taking, then try again.`,
      );
    if (edited && !isSameDraft(stored, edited.draft))
      throw new Error(`${title} has changes that are not saved. Open it in Order taking, then try again.`);
    // A save whose answer was lost has arrived all the same.
    if (edited) rememberSavedTabDraft(tab.id, stored);
  }
}
