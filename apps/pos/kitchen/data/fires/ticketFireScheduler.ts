import { foregroundTask } from '@/app/backend/foregroundTask';
import { isPosOffline, onPosReconnect } from '@/app/backend/posConnection';
import type { Unsubscribe } from '@/lib/listeners';
import { createTimer } from '@/lib/timer';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { type PrinterLine, printerLines } from '@/printing/data/jobs/dueJobs';
import { resumeQueuedPaymentPrints } from '@/printing/data/resumePrints';
import { followTroubles } from '@/printing/data/sender/backgroundNotices';
import { deliverSavedTicketPrints } from '@/printing/data/ticketPrintOutbox';
import { subscribeTicketFireWake } from '../ticketFire';
import { runTicketFires } from './fireRun';
import { endProblem, tellOfProblem } from './schedulerNotices';

const OFFLINE_CHECK_MS = 3_000;
const BUSY_RETRY_MS = 1_000;
const PASS_PAUSE_MS = 2_000;

const UNREADABLE = 'Saved print jobs could not be loaded. Check Print jobs in Settings before reprinting.';

/**
 * Loops that run in the foreground, with or without staff: one has the backend fire due tickets and stores their
 * kitchen copies, the others send stored prints, which needs no connection.
 */
export function startTicketFireScheduler(restaurantId: string): Unsubscribe {
  const life = new AbortController();
  const isResting = () => life.signal.aborted || !isAppActive();
  const nextRun = createTimer();
  let running = false;
  let wokenDuringRun = false;

  async function sendSavedPrints(line: PrinterLine) {
    try {
      await deliverSavedTicketPrints(restaurantId, line, isResting);
      await resumeQueuedPaymentPrints(restaurantId, line, isResting);
      await followTroubles(restaurantId);
      endProblem('Printing');
    } catch (error) {
      console.warn('[Printing] Saved jobs', error);
      tellOfProblem('Printing', UNREADABLE);
    }
  }
  const savedPrints = printerLines.map((line) => foregroundTask(() => sendSavedPrints(line), PASS_PAUSE_MS));
  const startPrinting = () => {
    for (const prints of savedPrints) prints.start();
  };

  function runAfter(delayMs: number) {
    if (isResting()) nextRun.cancel();
    else nextRun.start(delayMs, run);
  }

  async function run() {
    if (isPosOffline()) return runAfter(OFFLINE_CHECK_MS);
    running = true;
    wokenDuringRun = false;
    const delayMs = await runTicketFires({ restaurantId, life: life.signal, startPrinting });
    running = false;
    // The answer may be older than a fire made meanwhile, whose ticket must not wait out the whole delay.
    runAfter(wokenDuringRun ? Math.min(delayMs, BUSY_RETRY_MS) : delayMs);
  }

  function wake() {
    if (running) wokenDuringRun = true;
    else runAfter(0);
    startPrinting();
  }

  const subscriptions = [
    subscribeTicketFireWake(wake),
    onPosReconnect(wake),
    onAppStateChange((active) => (active ? wake() : nextRun.cancel())),
  ];
  wake();

  return () => {
    life.abort();
    nextRun.cancel();
    for (const prints of savedPrints) prints.stop();
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
