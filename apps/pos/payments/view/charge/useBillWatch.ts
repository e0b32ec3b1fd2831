/*
 * Runs one bill watch for as long as the effect lives, and turns its callbacks into two flags for
 * the screen. The flags are masked while nothing is watched, because their state outlives a
 * stopped watch.
 */
import { useEffect, useRef, useState } from 'react';
import { useStableCallback } from '@/ui/useStableCallback';
import { watchBill } from '../../data/billWatch';
import type { BillProblem } from '../../model/billProblem';
import type { ChargeScreenProps } from './chargeScreenProps';

/** Follows the bill while `isWatching`. `check` looks at once, and keeps nobody waiting. */
export function useBillWatch(
  { billSource }: ChargeScreenProps,
  isWatching: boolean,
  onProblem: (problem: BillProblem) => void,
) {
  const [isAnswered, setIsAnswered] = useState(true);
  const [mayBePaid, setMayBePaid] = useState(false);
  const watch = useRef<ReturnType<typeof watchBill> | null>(null);
  // `report` is declared below, but is read only when the effect calls `start`, after the render
  // has assigned it.
  const start = useStableCallback(() =>
    watchBill(billSource, { onProblem: report, onDoubt: setMayBePaid, onChecked: setIsAnswered }),
  );
  const report = useStableCallback(onProblem);

  useEffect(() => {
    if (!isWatching) return;
    const current = start();
    watch.current = current;
    return () => {
      current.stop();
      watch.current = null;
    };
  }, [isWatching, start]);

  return {
    mayBePaid: isWatching && mayBePaid,
    isBillUnchecked: isWatching && !isAnswered,
    // Does nothing while no watch is running.
    check: () => void watch.current?.check(),
  };
}
