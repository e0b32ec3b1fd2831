import { isSameDraft } from '@/order/model/tabDraft';
import { posTabTitle } from '@/order/model/tabTitles';
import { getPosTabDraft } from '@/tabs/data/posTabDrafts';
import { rememberSavedTabDraft } from '@/tabs/data/tabDraftWrites';
import { findUnsavedDraft } from '@/tabs/data/unsavedDraft';
import type { SessionRef } from '../sessionParams';
import { loadSessionTickets } from '../sessionTicketApi';

/**
 * A table's bill is made of what is stored, and a discount on it changes the stored tickets under the one that this
 * device has still to save. The bill leaves out an empty ticket, so the table's own list is asked.
 */
export async function assertTicketsSaved(session: SessionRef, signal: AbortSignal): Promise<void> {
  const unsaved = await findUnsavedDraft();
  if (!unsaved) return;
  const { tab, draft } = unsaved;
  const ticket = (await loadSessionTickets(session, signal)).find((each) => each.pos_tab_id === tab.id);
  if (!ticket) return;
  // A save whose answer was lost has arrived all the same.
  const stored = await getPosTabDraft(tab.id, signal);
  if (isSameDraft(stored, draft)) return rememberSavedTabDraft(tab.id, stored);
  const title = posTabTitle(ticket.draftTab ?? tab);
  throw new Error(`${title} has changes that are not saved. Open it in Order taking, then try again.`);
}
