import { dueOnlineJobs, duePaymentJobs, type PrinterLine, stillAutomatic } from './jobs/dueJobs';
import { sendInBackground, startSending } from './printDocuments';
import type { OnClaimed } from './sender/claimOnlineOrder';

/** One pass over a line's receipts and kitchen tickets of payments that should have printed by themselves. */
export async function resumeQueuedPaymentPrints(
  restaurantId: string,
  line: PrinterLine,
  stopped: () => boolean,
) {
  for (const job of await duePaymentJobs(restaurantId, line)) {
    if (stopped()) return;
    // A pass can take a while, and staff may switch a printer off during it.
    const isAutomatic = await stillAutomatic(restaurantId);
    if (isAutomatic(job)) await sendInBackground(restaurantId, job.id);
  }
}

/** The same for online orders of one mode. It does not wait for the printers. */
export async function resumeQueuedOnlinePrints(restaurantId: string, isTest: boolean, onClaimed: OnClaimed) {
  for (const { id } of await dueOnlineJobs(restaurantId, isTest))
    startSending({ restaurant_id: restaurantId, id }, onClaimed);
}
