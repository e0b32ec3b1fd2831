import { isCheckoutOpen } from '@/payments/data/openCheckouts';
import { printersAtRest } from '@/printing/data/printers/transportQueues';
import { unfinishedForm } from '@/reservations/data/unfinishedForm';
import { queueTabEditRequest } from '@/tabs/data/tabDraftWrites';
import { findUnsavedDraft } from '@/tabs/data/unsavedDraft';
import { showNotices } from '@/ui/notices/showNotices';

/**
 * Lets the payments and prints that are under way end, and answers whether a restart would still lose an order's edits,
 * the checkout that staff are at, or a booking that a lock has cut short.
 */
export async function wouldRestartLoseWork(): Promise<boolean> {
  await Promise.all([queueTabEditRequest(async () => undefined), printersAtRest()]);
  return isCheckoutOpen() || unfinishedForm.get() !== null || (await findUnsavedDraft()) !== null;
}

/** For a "Refresh" that would lose work. A restart that came only later would catch staff in their next order. */
export function askToRefreshLater(): void {
  const message = unfinishedForm.get()
    ? 'Finish the booking in Reservations first.'
    : 'Finish this order first.';
  showNotices([{ kind: 'info', title: 'Update not installed yet', message }]);
}
