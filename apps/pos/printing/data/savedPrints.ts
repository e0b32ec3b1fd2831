import { foregroundTask } from '@/backend/foregroundTask';
import { isAppActive } from '@/platform/appState';
import { endProblem, tellOfProblem } from '@/ui/notices/recurringProblems';
import {
  dueOnlineJobs,
  duePaymentJobs,
  type PrinterLine,
  printerLines,
  stillAutomatic,
} from './jobs/dueJobs';
import { sendInBackground, startSending } from './printDocuments';
import { followTroubles } from './sender/backgroundNotices';
import type { OnClaimed } from './sender/claimOnlineOrder';
import { deliverSavedTicketPrints, startNewTicketPrints } from './ticketPrintOutbox';

const PASS_PAUSE_MS = 2_000;
const TITLE = 'Printing';
const UNREADABLE = 'Saved print jobs could not be loaded. Check Print jobs in Settings before reprinting.';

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

async function sendSavedPrints(restaurantId: string, line: PrinterLine, life: AbortSignal) {
  const isResting = () => life.aborted || !isAppActive();
  try {
    await deliverSavedTicketPrints(restaurantId, line, isResting);
    await resumeQueuedPaymentPrints(restaurantId, line, isResting);
    await followTroubles(restaurantId);
    endProblem(TITLE);
  } catch (error) {
    console.warn('[Printing] Saved jobs', error);
    tellOfProblem(TITLE, UNREADABLE);
  }
}

/**
 * Sends the tickets and receipts that are stored and due, again and again. That needs neither staff nor a connection, and takes
 * up what a restart has cut off. `start` begins the next pass at once.
 */
export function savedPrintPasses(restaurantId: string) {
  const passes = [
    foregroundTask(() => startNewTicketPrints(restaurantId), PASS_PAUSE_MS),
    ...printerLines.map((line) =>
      foregroundTask((life) => sendSavedPrints(restaurantId, line, life), PASS_PAUSE_MS),
    ),
  ];
  return {
    start() {
      for (const pass of passes) pass.start();
    },
    stop() {
      for (const pass of passes) pass.stop();
    },
  };
}
