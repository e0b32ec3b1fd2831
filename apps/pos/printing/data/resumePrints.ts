import { onlineDedupKey } from '../model/documents/onlineOrderDocument';
import type { PrintBatchResult } from '../model/jobs/printJob';
import { dueOnlineJobs, duePaymentJobs, type PrinterLine, stillAutomatic } from './jobs/dueJobs';
import { sendBatch, sendInBackground } from './printDocuments';
import type { PrintNotify } from './sender/backgroundNotices';
import { type OnClaimed, takeUpOnlineJobs } from './sender/claimOnlineOrder';

/** One pass over a line's receipts and kitchen tickets of payments that should have printed by themselves. */
export async function resumeQueuedPaymentPrints(
  restaurantId: string,
  line: PrinterLine,
  stopped: () => boolean,
  notify: PrintNotify,
) {
  for (const job of await duePaymentJobs(restaurantId, line)) {
    if (stopped()) return;
    // A pass can take a while, and staff may switch a printer off during it.
    const isAutomatic = await stillAutomatic(restaurantId);
    if (isAutomatic(job)) await sendInBackground(restaurantId, job.id, notify);
  }
}

/** One pass over the stored jobs of online orders. */
export async function resumeQueuedOnlinePrints(
  restaurantId: string,
  isTest: boolean,
  onClaimed: OnClaimed,
  stopped: () => boolean = () => false,
  notify?: PrintNotify,
) {
  const due = await dueOnlineJobs(restaurantId, isTest);
  if (stopped()) return;
  await Promise.all(due.map(({ id }) => sendInBackground(restaurantId, id, notify, onClaimed)));
}

/**
 * Sends the stored jobs of one online order that is free to claim: blocked ones, and those that were left to another
 * device, which has given it back. Null when it has none yet.
 */
export async function resumeOnlinePrint(
  restaurantId: string,
  orderId: string,
  onClaimed: OnClaimed,
  mayHaveTicket?: boolean,
): Promise<PrintBatchResult | null> {
  const ids = await takeUpOnlineJobs(restaurantId, onlineDedupKey(orderId), mayHaveTicket);
  if (ids.length === 0) return null;
  const jobs = ids.map((id) => ({ restaurant_id: restaurantId, id }));
  return sendBatch(jobs, onClaimed, false);
}
