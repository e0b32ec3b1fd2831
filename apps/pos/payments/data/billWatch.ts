import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { watchRealtime } from '@/app/backend/watchRealtime';
import { withRerun } from '@/lib/singleFlight';
import { createTimer } from '@/lib/timer';
import type { BillProblem } from '../model/billProblem';
import { mayBePaidElsewhere } from './otherTills';

/** Staff may be keying the amount into the card reader meanwhile, so they hear of a check that takes longer. */
const ANSWERED_WITHIN_MS = 4_000;
/** No row tells of a payment that another till begins or calls off, and two tills may ask for the money at once. */
const PAUSE_MS = 2_000;

/** How an open checkout learns that another till has been at its bill. */
export interface BillSource {
  /** As `billIdOf` makes it. */
  billId: string;
  /** What staff know it as, unless that is its tab's title. */
  billName?: string;
  /** The rows that change with the bill, for it to be checked at once. */
  rows: { table: 'orders' | 'tabs'; filter: string }[];
  /** Compares the stored bill with the one on the screen, and renews what the checkout has claimed. */
  findProblem(signal: AbortSignal): Promise<BillProblem | null>;
}

interface BillListener {
  onProblem(problem: BillProblem): void;
  onDoubt(mayBePaid: boolean): void;
  /** Whether the last check got an answer. */
  onChecked(isAnswered: boolean): void;
}

/** Checks a bill now, after each change, every two seconds and whenever it is asked to. */
export function watchBill(source: BillSource, { onProblem, onDoubt, onChecked }: BillListener) {
  const life = new AbortController();
  const overdue = createTimer();
  const next = createTimer();

  const check = withRerun(async () => {
    if (life.signal.aborted) return;
    overdue.start(ANSWERED_WITHIN_MS, () => onChecked(false));
    try {
      const [problem, mayBePaid] = await readWithDeadline(
        (signal) => Promise.all([source.findProblem(signal), mayBePaidElsewhere(source.billId, signal)]),
        life.signal,
      );
      if (life.signal.aborted) return;
      onDoubt(mayBePaid);
      onChecked(true);
      if (problem) onProblem(problem);
    } catch {
      if (!life.signal.aborted) onChecked(false);
    } finally {
      overdue.cancel();
      if (!life.signal.aborted) next.start(PAUSE_MS, check);
    }
  });

  const stops = source.rows.map(({ table, filter }) =>
    watchRealtime({ name: `checkout-bill:${filter}`, table, filter, refresh: check, pollMs: null }),
  );

  return {
    check,
    stop() {
      life.abort();
      overdue.cancel();
      next.cancel();
      for (const stop of stops) stop();
    },
  };
}
