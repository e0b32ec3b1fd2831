import { createTimer } from '@/lib/timer';
import { withDeadline } from '@/lib/withDeadline';
import { isAppBackgrounded, onAppStateChange } from '@/platform/appState';
import { deviceFetch } from '@/platform/network';
import { backendKey, backendUrl } from './settings';
import { claimsJson } from './wholeAnswer';

const PROBE_LIMIT_MS = 5_000;
const MIN_SPACING_MS = 2_000;
const OFFLINE_PAUSE_MS = 3_000;
const ONLINE_PAUSE_MS = 10_000;
const JITTER_MS = 1_000;

interface Connectivity {
  isOffline(): boolean;
  setOffline(offline: boolean): void;
  /** Rises whenever ordinary traffic gets an answer. */
  answerCount(): number;
}

export interface ProbeLoop {
  probeSoon(): void;
  stop(): void;
}

async function backendAnswers(signal: AbortSignal): Promise<boolean> {
  try {
    const response = await withDeadline(
      (own) =>
        deviceFetch(`${backendUrl()}/auth/v1/health?pos_probe=${Date.now()}`, {
          headers: { apikey: backendKey(), 'Cache-Control': 'no-cache' },
          signal: own,
        }),
      {
        limitMs: PROBE_LIMIT_MS,
        signal,
        timedOut: () => new Error('Connection probe timed out'),
        cancelled: () => new Error('Connection probe cancelled'),
      },
    );
    // A captive portal answers too, but with a page.
    return response.status < 500 && claimsJson(response);
  } catch {
    return false;
  }
}

export function startProbeLoop({ isOffline, setOffline, answerCount }: Connectivity): ProbeLoop {
  const next = createTimer();
  let stopped = false;
  let inFlight: AbortController | null = null;
  let lastStart = 0;
  const isResting = () => stopped || isAppBackgrounded();

  async function probe() {
    if (inFlight || isResting()) return;
    next.cancel();
    const request = new AbortController();
    inFlight = request;
    lastStart = Date.now();
    const answersBefore = answerCount();
    const reachable = await backendAnswers(request.signal);
    try {
      // An answer that came meanwhile is fresher news than this probe.
      if (!request.signal.aborted && answerCount() === answersBefore) setOffline(!reachable);
    } finally {
      inFlight = null;
      const pause = (isOffline() ? OFFLINE_PAUSE_MS : ONLINE_PAUSE_MS) + Math.random() * JITTER_MS;
      if (!isResting()) next.start(pause, probe);
    }
  }

  function probeSoon() {
    if (inFlight || isResting()) return;
    // Capped, in case the device's clock was set back.
    next.start(Math.min(MIN_SPACING_MS, Math.max(0, lastStart + MIN_SPACING_MS - Date.now())), probe);
  }

  function rest() {
    next.cancel();
    inFlight?.abort();
  }

  const stopListening = onAppStateChange((active) => (active ? probeSoon() : rest()));
  void probe();

  return {
    probeSoon,
    stop() {
      stopped = true;
      rest();
      stopListening();
    },
  };
}
