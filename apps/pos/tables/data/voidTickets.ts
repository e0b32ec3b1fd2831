import { retireTabDraft } from '@/tabs/data/tabDraftWrites';
import type { VoidReason } from '@/tabs/model/tab';
import type { SessionTickets } from './sessionTickets';
import { voidTableSession } from './tableSessionApi';

export const VOID_FAILED = 'Could not void tab';

/** Writes off a table's unpaid tickets. */
export async function voidTickets({ session, store }: SessionTickets, staffId: string, reason: VoidReason) {
  const drafts = store.get().tickets?.flatMap(({ draftTab }) => draftTab ?? []) ?? [];
  await voidTableSession(session, staffId, reason);
  for (const { id } of drafts) retireTabDraft(id);
}
