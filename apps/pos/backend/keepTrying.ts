import { isConnectionError } from '@/lib/posErrorMessages';
import { singleFlight } from '@/lib/singleFlight';
import { createTimer } from '@/lib/timer';
import { onPosReconnect } from './posConnection';

const RETRY_MS = 5_000;

/** Tries every few seconds, and at once when the connection returns, until the work succeeds or is called off. */
export function keepTrying(
  work: () => Promise<void>,
  signal: AbortSignal,
  onFailure: (error: unknown) => void,
): void {
  const retry = createTimer();
  const stopRetrying = () => {
    retry.cancel();
    stopFollowingConnection();
  };

  const attempt = singleFlight(async () => {
    retry.cancel();
    try {
      await work();
      stopRetrying();
    } catch (error) {
      if (signal.aborted) return;
      // First, since whoever hears of the failure may call the work off.
      retry.start(RETRY_MS, attempt);
      onFailure(error);
    }
  });

  const stopFollowingConnection = onPosReconnect(attempt);
  signal.addEventListener('abort', stopRetrying);
  void attempt();
}

/** The same for a question that the backend may refuse: only a connection failure is tried again. */
export function keepAsking(
  question: () => Promise<void>,
  signal: AbortSignal,
  onFailure: (error: unknown) => void,
): void {
  const ask = () =>
    question().catch((error: unknown) => {
      if (isConnectionError(error)) throw error;
      if (!signal.aborted) onFailure(error);
    });
  keepTrying(ask, signal, onFailure);
}
