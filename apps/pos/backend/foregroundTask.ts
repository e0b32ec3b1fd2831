import { isConnectionError } from '@/lib/posErrorMessages';
import { createTimer } from '@/lib/timer';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { checkPosConnection, onPosReconnect } from './posConnection';

export interface ForegroundTask {
  /** Does nothing while a run is in progress. Rejects only with a failure that is not the connection's. */
  run(): Promise<void>;
  /** Like `run`, for a caller that does not wait: a failure is only logged. */
  start(): void;
  stop(): void;
}

/**
 * Periodic work: runs again a pause after each run ends, only in the foreground, and at once on return to the
 * foreground or of the connection. The owner starts the first run.
 */
export function foregroundTask(
  task: (signal: AbortSignal) => Promise<unknown>,
  pauseMs: number,
): ForegroundTask {
  const life = new AbortController();
  const next = createTimer();
  let busy = false;
  const mayRun = () => !life.signal.aborted && isAppActive();

  async function run() {
    if (busy || !mayRun()) return;
    next.cancel();
    busy = true;
    try {
      await task(life.signal);
    } catch (error) {
      if (life.signal.aborted) return;
      if (!isConnectionError(error)) throw error;
      checkPosConnection();
    } finally {
      busy = false;
      if (mayRun()) next.start(pauseMs, start);
    }
  }

  function start() {
    run().catch((error: unknown) => console.warn('[POS background task]', error));
  }

  const stopFollowingApp = onAppStateChange((active) => (active ? start() : next.cancel()));
  const stopFollowingConnection = onPosReconnect(start);

  return {
    run,
    start,
    stop() {
      life.abort();
      next.cancel();
      stopFollowingApp();
      stopFollowingConnection();
    },
  };
}
