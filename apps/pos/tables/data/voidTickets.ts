import type { VoidReason } from '@/order/model/tab';
import { retireTabDraft } from '@/tabs/data/tabDraftWrites';
import { withdrawNotices } from '@/ui/notices/showNotices';
import { type SessionTicket, unpaidTotal } from '../model/sessionTicket';
import type { SessionRef } from './sessionParams';
import { voidTableSession } from './tableSessionApi';

/** The title of a failure's notice, which stays until the tab has been voided after all. */
export const VOID_FAILED = 'Could not void tab';

/** A table's drafts end with its session, the empty ones too. */
export function retireTickets(listed: readonly SessionTicket[] | null): void {
  for (const { draftTab } of listed ?? []) if (draftTab) retireTabDraft(draftTab.id);
}

/** Writes off a table's unpaid tickets as they were listed to staff, but none that another till has added since. */
export async function voidTickets(
  session: SessionRef,
  listed: readonly SessionTicket[] | null,
  staffId: string,
  reason: VoidReason,
) {
  await voidTableSession(session, staffId, reason, listed && unpaidTotal(listed));
  withdrawNotices([VOID_FAILED]);
  retireTickets(listed);
}
