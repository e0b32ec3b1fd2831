import { isPosOffline, onPosReconnect } from '@/backend/posConnection';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { createTimer } from '@/lib/timer';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { savedPrintPasses } from '@/printing/data/savedPrints';
import { subscribeTicketFireWake } from '../ticketFire';
import { runTicketFires } from './fireRun';

const OFFLINE_CHECK_MS = 3_000;
const BUSY_RETRY_MS = 1_000;

/** Has the backend fire due tickets, stores their kitchen copies and sees that they print, with or without staff. */
export function startTicketFireScheduler(restaurantId: string): Unsubscribe {
  const life = new AbortController();
  const isResting = () => life.signal.aborted || !isAppActive();
  const nextRun = createTimer();
  const savedPrints = savedPrintPasses(restaurantId);
  let running = false;
  let wokenDuringRun = false;

  function runAfter(delayMs: number) {
    if (isResting()) nextRun.cancel();
    else nextRun.start(delayMs, run);
  }

  async function run() {
    if (isPosOffline()) return runAfter(OFFLINE_CHECK_MS);
    running = true;
    wokenDuringRun = false;
    const delayMs = await runTicketFires({
      restaurantId,
      life: life.signal,
      startPrinting: savedPrints.start,
    });
    running = false;
    // The answer may be older than a fire made meanwhile, whose ticket must not wait out the whole delay.
    runAfter(wokenDuringRun ? Math.min(delayMs, BUSY_RETRY_MS) : delayMs);
  }

  function wake() {
    if (running) wokenDuringRun = true;
    else runAfter(0);
    savedPrints.start();
  }

  wake();
  return joined([
    () => life.abort(),
    subscribeTicketFireWake(wake),
    onPosReconnect(wake),
    onAppStateChange((active) => (active ? wake() : nextRun.cancel())),
    nextRun.cancel,
    savedPrints.stop,
  ]);
}
