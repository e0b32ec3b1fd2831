import { isCheckoutOpen } from '@/payments/data/openCheckouts';
import { printersAtRest } from '@/printing/data/printers/transportQueues';
import { queueTabEditRequest } from '@/tabs/data/tabDraftWrites';
import { findUnsavedDraft } from '@/tabs/data/unsavedDraft';
import { showNotices } from '@/ui/notices/showNotices';

/**
 * Lets the payments and prints that are under way end, and answers whether a restart would still lose an order's edits or
 * the checkout that staff are at.
 */
export async function wouldRestartLoseWork(): Promise<boolean> {
  await Promise.all([queueTabEditRequest(async () => undefined), printersAtRest()]);
  return isCheckoutOpen() || (await findUnsavedDraft()) !== null;
}

/** For a "Refresh" that would lose work. A restart that came only later would catch staff in their next order. */
export function askToRefreshLater(): void {
  showNotices([{ kind: 'info', title: 'Update not installed yet', message: 'Finish this order first.' }]);
}
