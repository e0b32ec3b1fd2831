import { isRefusal } from '@/app/backend/rpc';
import { whenState } from '@/lib/store';
import { getPosTabDraft } from '@/tabs/data/posTabDrafts';
import { hasLateSave } from '@/tabs/data/tabDraftWrites';
import { isSameDraft } from '@/tabs/model/tabDraft';
import { isPriceKnown } from './draftSaver';
import type { OrderDesk } from './orderDesk';

const PATIENCE_MS = 4_000;

/**
 * The backend charges and fires what it has stored, so the order is saved first. If an earlier save of it went
 * unanswered, that one may have arrived since, and the order is read back to make sure.
 */
export async function saveToSend({ state, flushTabDraft }: OrderDesk): Promise<void> {
  const { order, checkoutQuote } = state.get();
  const { tab, sealedDraft } = order;
  const isInDoubt = () => tab !== null && !sealedDraft && hasLateSave(tab.id);
  // An open checkout has saved it already. Its payment need not wait for the lease to be renewed.
  const skipUnchanged = checkoutQuote !== null && !isInDoubt();
  // After an unlock or an outage the campaigns take a moment.
  await Promise.race([
    whenState(state, isPriceKnown),
    new Promise<void>((resolve) => setTimeout(resolve, PATIENCE_MS)),
  ]);
  await flushTabDraft({ skipUnchanged }).catch((error: unknown) => {
    // An order that was sent unheard takes no more saves, and can be sent again as it is stored.
    if (!isInDoubt() || !isRefusal(error)) throw error;
  });
  if (tab && isInDoubt() && !isSameDraft(await getPosTabDraft(tab.id), state.get().priced.draft))
    throw new Error('The last changes to this order have not arrived yet. Try again.');
}
