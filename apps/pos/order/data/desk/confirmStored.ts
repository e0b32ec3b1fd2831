import { backendErrorCode } from '@/app/backend/rpc';
import { getStoredOrder } from '@/tabs/data/posTabDrafts';
import { matchesSavedTabDraft } from '@/tabs/data/tabDraftWrites';
import { isStoredAsPriced } from '../../model/orderPricing';
import { isPlaced, isSealed } from '../../model/tab';
import { isSameDraft, type StoredOrder } from '../../model/tabDraft';
import { CHANGED_ELSEWHERE } from './draftSaver';
import type { OrderDesk } from './orderDesk';

const SEALED = 'This order had already been sent without the last changes. Check its items and total.';

/**
 * The backend fires and charges what it has stored, so every road there starts here: saves the order, reads it back and
 * answers it. When it is not what the screen shows, and saving again cannot make it so, the screen is given the stored
 * order and the call fails. Only an open checkout has asked for a price.
 */
export async function confirmStoredOrder(desk: OrderDesk): Promise<StoredOrder> {
  const { order, priced, checkoutQuote } = desk.state.get();
  const tabId = order.tab?.id;
  if (!tabId) throw new Error('The active tab or staff session is missing.');

  const readBack = async () => {
    const stored = await getStoredOrder(tabId);
    const { tab, draft } = stored;
    if (desk.state.get().order.tab?.id !== tabId || tab.status === 'voided')
      throw new Error('This order is no longer available.');
    // A backend need not keep the draft of an order once that is placed, and none is placed without lines.
    const isKept = !isPlaced(tab) || draft.items.length > 0;
    return isKept ? stored : { tab, draft: { ...draft, ...priced.draft } };
  };

  await desk.flushTabDraft().catch((error: unknown) => {
    // A refusal is explained by what is read next, or else comes again.
    if (!backendErrorCode(error)) throw error;
  });
  let stored = await readBack();
  if (!isSealed(stored.tab)) {
    desk.takeInTab(stored.tab);
    // One of this device's own saves, come late, is simply saved over.
    if (!isStoredAsPriced(stored, desk.state.get().priced) && matchesSavedTabDraft(tabId, stored.draft)) {
      await desk.flushTabDraft({ again: true });
      stored = await readBack();
    }
  }

  if (!isSealed(stored.tab)) desk.update({ unconfirmedTabId: null });
  const isAsShown = checkoutQuote
    ? isStoredAsPriced(stored, priced)
    : isSameDraft(stored.draft, priced.draft);
  if (!isAsShown || isSealed(stored.tab)) desk.showStored(stored);
  if (!isAsShown) throw new Error(isSealed(stored.tab) ? SEALED : CHANGED_ELSEWHERE);
  return stored;
}
