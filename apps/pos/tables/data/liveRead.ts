import { readWithDeadline } from '@/backend/readWithDeadline';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { withRerun } from '@/lib/singleFlight';
import { createTimer } from '@/lib/timer';
import { isAppActive } from '@/platform/appState';

interface LiveRead<Value> {
  read(signal: AbortSignal): Promise<Value>;
  onValue(value: Value): void;
  onFailure(error: unknown): void;
  /** One action changes several tables: requests that come within this time share a read. */
  gatherMs: number;
  /** Starts the watches, which ask for a read through `request`. */
  watch(request: () => void): Unsubscribe[];
}

/** Reads now and whenever its watches ask, one read at a time. Nothing is reported once it has been stopped. */
export function startLiveRead<Value>({
  read,
  onValue,
  onFailure,
  gatherMs,
  watch,
}: LiveRead<Value>): Unsubscribe {
  const life = new AbortController();
  const pending = createTimer();

  const load = withRerun(async () => {
    if (life.signal.aborted || !isAppActive()) return;
    try {
      const value = await readWithDeadline(read, life.signal);
      if (!life.signal.aborted) onValue(value);
    } catch (error) {
      if (!life.signal.aborted) onFailure(error);
    }
  });

  const watches = watch(() => pending.isPending() || pending.start(gatherMs, load));
  void load();

  return joined([() => life.abort(), pending.cancel, ...watches]);
}
