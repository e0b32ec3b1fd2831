import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { watchRealtime } from '@/app/backend/watchRealtime';
import { createLatestRequest } from '@/lib/latestRequest';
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
  const checks = createLatestRequest();
  const overdue = createTimer();
  const next = createTimer();

  /** Takes the place of the last one, whose answer may be lost: news of a payment must not wait for that. */
  async function check() {
    const signal = checks.begin();
    overdue.start(ANSWERED_WITHIN_MS, () => onChecked(false));
    try {
      const [problem, mayBePaid] = await readWithDeadline(
        (own) => Promise.all([source.findProblem(own), mayBePaidElsewhere(source.billId, own)]),
        signal,
      );
      if (signal.aborted) return;
      onDoubt(mayBePaid);
      onChecked(true);
      if (problem) onProblem(problem);
    } catch {
      if (!signal.aborted) onChecked(false);
    }
    if (signal.aborted) return;
    overdue.cancel();
    next.start(PAUSE_MS, check);
  }

  const stops = source.rows.map(({ table, filter }) =>
    watchRealtime({
      name: `checkout-bill:${filter}`,
      table,
      filter,
      refresh: () => void check(),
      pollMs: null,
    }),
  );

  return {
    check,
    stop() {
      checks.cancel();
      overdue.cancel();
      next.cancel();
      for (const stop of stops) stop();
    },
  };
}
