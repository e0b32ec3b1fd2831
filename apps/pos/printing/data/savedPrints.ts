import { foregroundTask } from '@/app/backend/foregroundTask';
import { isAppActive } from '@/platform/appState';
import { endProblem, tellOfProblem } from '@/ui/notices/recurringProblems';
import { type PrinterLine, printerLines } from './jobs/dueJobs';
import { resumeQueuedPaymentPrints } from './resumePrints';
import { followTroubles } from './sender/backgroundNotices';
import { deliverSavedTicketPrints } from './ticketPrintOutbox';

const PASS_PAUSE_MS = 2_000;
const TITLE = 'Printing';
const UNREADABLE = 'Saved print jobs could not be loaded. Check Print jobs in Settings before reprinting.';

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
  const passes = printerLines.map((line) =>
    foregroundTask((life) => sendSavedPrints(restaurantId, line, life), PASS_PAUSE_MS),
  );
  return {
    start() {
      for (const pass of passes) pass.start();
    },
    stop() {
      for (const pass of passes) pass.stop();
    },
  };
}
