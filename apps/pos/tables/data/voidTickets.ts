import type { VoidReason } from '@/order/model/tab';
import { retireTabDraft } from '@/tabs/data/tabDraftWrites';
import { withdrawNotices } from '@/ui/notices/showNotices';
import { unpaidTotal } from '../model/sessionTicket';
import type { SessionTickets } from './sessionTickets';
import { voidTableSession } from './tableSessionApi';

/** The title of a failure's notice, which stays until the tab has been voided after all. */
export const VOID_FAILED = 'Could not void tab';

/** Writes off a table's unpaid tickets as they are listed, but none that another till is just adding. */
export async function voidTickets({ session, store }: SessionTickets, staffId: string, reason: VoidReason) {
  const { tickets } = store.get();
  await voidTableSession(session, staffId, reason, tickets && unpaidTotal(tickets));
  withdrawNotices([VOID_FAILED]);
  for (const { draftTab } of tickets ?? []) if (draftTab) retireTabDraft(draftTab.id);
}
