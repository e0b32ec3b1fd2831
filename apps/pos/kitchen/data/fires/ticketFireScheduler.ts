import { foregroundTask } from '@/app/backend/foregroundTask';
import { onChangeGivenUp } from '@/app/backend/givenUpChanges';
import { isPosOffline, onPosReconnect } from '@/app/backend/posConnection';
import type { Unsubscribe } from '@/lib/listeners';
import { createTimer } from '@/lib/timer';
import { CHECKOUT_PRINTING } from '@/payments/data/paymentPrints';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { printerLines } from '@/printing/data/jobs/dueJobs';
import { resumeQueuedPaymentPrints } from '@/printing/data/resumePrints';
import { endedPrintTroubles, ONLINE_PRINTS } from '@/printing/data/sender/backgroundNotices';
import { deliverSavedTicketPrints } from '@/printing/data/ticketPrintOutbox';
import { withdraw } from '@/ui/notices/showNotices';
import { subscribeTicketFireWake } from '../ticketFire';
import { runTicketFires } from './fireRun';
import { schedulerNotices } from './schedulerNotices';

const OFFLINE_CHECK_MS = 3_000;
const BUSY_RETRY_MS = 1_000;
const PASS_PAUSE_MS = 2_000;

const untilReturn = () =>
  new Promise<void>((resolve) => {
    const stop = onAppStateChange((active) => {
      if (!active) return;
      stop();
      resolve();
    });
  });

/**
 * Loops that run in the foreground, with or without staff: one has the backend fire due tickets and stores their
 * kitchen copies, the others send stored prints, which needs no connection.
 */
export function startTicketFireScheduler(restaurantId: string): Unsubscribe {
  const life = new AbortController();
  const titled = schedulerNotices(restaurantId, life.signal);
  const isResting = () => life.signal.aborted || !isAppActive();
  const nextRun = createTimer();
  let running = false;
  let wokenDuringRun = false;

  const [kitchen, checkout] = [titled('Kitchen printing'), titled(CHECKOUT_PRINTING)];
  // A pass that has begun goes on while the tablet is put away: no other device has these tickets.
  const isOver = () => life.signal.aborted;
  const passes = printerLines.flatMap((line) => [
    () => deliverSavedTicketPrints(restaurantId, line, isOver, kitchen.notify),
    () => resumeQueuedPaymentPrints(restaurantId, line, isOver, checkout.notify),
  ]);
  const savedPrints = passes.map((pass) =>
    foregroundTask(async () => {
      try {
        await pass();
        const ended = await endedPrintTroubles(restaurantId);
        if (ended.fired) kitchen.forget();
        if (ended.paid) checkout.forget();
        if (ended.online) withdraw(ONLINE_PRINTS);
      } catch {
        titled('Printing').notify(
          'Saved print jobs could not be loaded. Check Print jobs in Settings before reprinting.',
        );
      }
    }, PASS_PAUSE_MS),
  );
  const startPrinting = () => {
    for (const prints of savedPrints) prints.start();
  };
  /** In the background it waits for the prints, but a printer may never answer. */
  const printStored = () =>
    isAppActive()
      ? startPrinting()
      : Promise.race([Promise.all(passes.map((pass) => pass())), untilReturn()]);

  function runAfter(delayMs: number) {
    if (isResting()) nextRun.cancel();
    else nextRun.start(delayMs, run);
  }

  async function run(): Promise<void> {
    if (isPosOffline()) return runAfter(OFFLINE_CHECK_MS);
    running = true;
    wokenDuringRun = false;
    const delayMs = await runTicketFires({
      restaurantId,
      life: life.signal,
      titled,
      printStored,
    });
    running = false;
    if (wokenDuringRun && !isAppActive()) return run();
    // The answer may be older than a fire made meanwhile, whose ticket must not wait out the whole delay.
    runAfter(wokenDuringRun ? Math.min(delayMs, BUSY_RETRY_MS) : delayMs);
  }

  function wake() {
    if (running) wokenDuringRun = true;
    else runAfter(0);
    startPrinting();
  }

  /** Staff may put the tablet away as soon as they have pressed, and its kitchen would wait until it is back. */
  function seeFireThrough() {
    if (running || isAppActive()) wake();
    else void run();
  }

  const subscriptions = [
    subscribeTicketFireWake(seeFireThrough),
    // This worker's call is the one that every set-up device makes, locked or not.
    onChangeGivenUp(wake),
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
