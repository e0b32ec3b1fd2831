import type { VoidReason } from '@/order/model/tab';
import { retireTabDraft } from '@/tabs/data/tabDraftWrites';
import { unpaidTotal } from '../model/sessionTicket';
import type { SessionTickets } from './sessionTickets';
import { voidTableSession } from './tableSessionApi';

/** Writes off a table's unpaid tickets as they are listed, but none that another till is just adding. */
export async function voidTickets({ session, store }: SessionTickets, staffId: string, reason: VoidReason) {
  const { tickets } = store.get();
  await voidTableSession(session, staffId, reason, tickets && unpaidTotal(tickets));
  for (const { draftTab } of tickets ?? []) if (draftTab) retireTabDraft(draftTab.id);
}
