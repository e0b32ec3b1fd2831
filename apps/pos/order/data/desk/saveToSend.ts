import { readWithDeadline } from '@/backend/readWithDeadline';
import { isRefusal } from '@/backend/rpc';
import { whenState } from '@/lib/store';
import { getPosTabDraft } from '@/tabs/data/posTabDrafts';
import { hasLateSave } from '@/tabs/data/tabDraftWrites';
import { isSameDraft } from '@/tabs/model/tabDraft';
import { isPriceKnown } from './draftSaver';
import { MENU_PATIENCE_MS } from './newDishes';
import type { OrderDesk } from './orderDesk';

/** After an unlock or an outage the campaigns are read within this time, also on a slow line. */
const CAMPAIGNS_PATIENCE_MS = 6_000;

/**
 * The backend charges and fires what it has stored, so the order is saved first. If an earlier save of it went
 * unanswered, that one may have arrived since, and the order is read back to make sure.
 */
export async function saveToSend({ state, flushTabDraft }: OrderDesk): Promise<void> {
  const { order, checkoutPrices } = state.get();
  const { tab, sealedDraft } = order;
  const isInDoubt = () => tab !== null && !sealedDraft && hasLateSave(tab.id);
  // An open checkout has saved it already. Its payment need not wait for the lease to be renewed.
  const skipUnchanged = checkoutPrices !== null && !isInDoubt();
  // Where they have not come by then, the save says so.
  const knowPrice = () => whenState(state, isPriceKnown);
  const patienceMs = state.get().hasNewDish ? MENU_PATIENCE_MS : CAMPAIGNS_PATIENCE_MS;
  if (!sealedDraft) await readWithDeadline(knowPrice, undefined, patienceMs).catch(() => undefined);
  await flushTabDraft({ skipUnchanged }).catch((error: unknown) => {
    // An order that was sent unheard takes no more saves, and can be sent again as it is stored.
    if (!isInDoubt() || !isRefusal(error)) throw error;
  });
  if (tab && isInDoubt() && !isSameDraft(await getPosTabDraft(tab.id), state.get().priced.draft))
    throw new Error('The last changes to this order have not arrived yet. Try again.');
}
