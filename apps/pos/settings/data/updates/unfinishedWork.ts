import { internationalNumber } from '@/lib/phoneNumbers';
import { isCheckoutOpen } from '@/payments/data/openCheckouts';
import { printersAtRest } from '@/printing/data/printers/transportQueues';
import { unfinishedForm } from '@/reservations/data/unfinishedForm';
import { queueTabEditRequest } from '@/tabs/data/tabDraftWrites';
import { findUnsavedDraft } from '@/tabs/data/unsavedDraft';
import { showNotices } from '@/ui/notices/showNotices';

/** One without a guest's number is soon begun again, and might wait for weeks on a tablet that takes no bookings. */
const isBookingHalfTyped = () =>
  internationalNumber(unfinishedForm.get()?.form.initial.guest_phone ?? '') !== '';

/**
 * Lets the payments and prints that are under way end, and answers whether a restart would still lose an order's edits,
 * the checkout that staff are at, or a booking that a lock has cut short.
 */
export async function wouldRestartLoseWork(): Promise<boolean> {
  await Promise.all([queueTabEditRequest(async () => undefined), printersAtRest()]);
  return isCheckoutOpen() || isBookingHalfTyped() || (await findUnsavedDraft()) !== null;
}

/** For a "Refresh" that would lose work. A restart that came only later would catch staff in their next order. */
export function askToRefreshLater(): void {
  const message = isBookingHalfTyped()
    ? 'Finish the booking in Reservations first.'
    : 'Finish this order first.';
  showNotices([{ kind: 'info', title: 'Update not installed yet', message }]);
}
