/*
 * Loads an order's payments when the screen becomes visible, and again on a timer while the state
 * calls for it. Timer, effect and callers all go through the one `load`, whose signal decides
 * whether a result may still be stored.
 */
import { useCallback, useEffect, useState } from 'react';
import { errorMessage } from '@/lib/errors';
import { createLatestRequest } from '@/lib/latestRequest';
import { useScreenVisible } from '@/ui/screens/screenVisibility';
import { useStableCallback } from '@/ui/useStableCallback';
import { requestAdjustments } from '../../data/refunds/requestAdjustments';
import {
  type AdjustmentPayment,
  hasRefundInFlight,
  type PaymentAdjustments,
} from '../../model/refunds/adjustments';

const POLL_MS = 10_000;

interface Adjustments {
  /** The last good answer, which outlives a failure. */
  answer: PaymentAdjustments | null;
  error: string;
  loading: boolean;
}

/** An order's card payments, kept current for as long as a refund is in flight or they could not be read. */
export function useAdjustments(orderId: string, onUpdated: (payments: AdjustmentPayment[]) => void) {
  const [state, setState] = useState<Adjustments>({ answer: null, error: '', loading: false });
  const [latest] = useState(createLatestRequest);
  // `load` depends on this, so its identity has to hold between renders. Otherwise a caller
  // passing an inline function would set off a new load on each render.
  const report = useStableCallback(onUpdated);
  const visible = useScreenVisible();

  const load = useCallback(async () => {
    const signal = latest.begin();
    setState((known) => ({ ...known, loading: true }));
    try {
      const answer = await requestAdjustments(orderId);
      // The request is not given the signal and runs on regardless. What is dropped here is its
      // answer, before it reaches the state or the caller.
      if (signal.aborted) return;
      setState({ answer, error: '', loading: false });
      report(answer.payments);
    } catch (failure) {
      if (signal.aborted) return;
      const error = errorMessage(failure, 'Refunds could not be loaded.');
      setState((known) => ({ ...known, error, loading: false }));
    }
  }, [orderId, latest, report]);

  useEffect(() => {
    if (visible) void load();
    // Runs on hiding, on unmounting and when the order changes.
    return latest.cancel;
  }, [visible, load, latest]);

  // One good answer with no refund in flight ends the polling.
  const isPolling = visible && !!(state.error || state.answer?.payments.some(hasRefundInFlight));
  useEffect(() => {
    if (!isPolling) return;
    const polls = setInterval(load, POLL_MS);
    return () => clearInterval(polls);
  }, [isPolling, load]);

  return { ...state, load };
}
