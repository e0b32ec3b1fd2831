import type { VoidReason } from '@/order/model/tab';
import { retireTabDraft } from '@/tabs/data/tabDraftWrites';
import { withdraw } from '@/ui/notices/showNotices';
import { type SessionTicket, unpaidTotal } from '../model/sessionTicket';
import type { SessionRef } from './sessionParams';
import type { SessionTickets } from './sessionTickets';
import { voidTableSession } from './tableSessionApi';

/** The title of a failure's notice, which stays until the tab has been voided after all. */
export const VOID_FAILED = 'Could not void tab';

function retireTickets(ended: readonly SessionTicket[]) {
  for (const { draftTab } of ended) if (draftTab) retireTabDraft(draftTab.id);
}

/** Of a table that has been paid, the empty drafts have ended too, unless another till still serves it. */
export async function retireEndedTickets({ store, reload }: SessionTickets): Promise<void> {
  const listed = store.get().tickets ?? [];
  await reload();
  const openIds = (store.get().tickets ?? []).map(({ id }) => id);
  retireTickets(listed.filter(({ id }) => !openIds.includes(id)));
}

/** Writes off a table's unpaid tickets as they were listed to staff, but none that another till has added since. */
export async function voidTickets(
  session: SessionRef,
  _tableName: string,
  listed: readonly SessionTicket[] | null,
  staffId: string,
  reason: VoidReason,
) {
  await voidTableSession(session, staffId, reason, listed && unpaidTotal(listed));
  withdraw(VOID_FAILED);
  retireTickets(listed ?? []);
}
