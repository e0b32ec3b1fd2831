import { duePaymentJobs, type PrinterLine, stillAutomatic } from './jobs/dueJobs';
import { sendInBackground } from './printDocuments';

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
