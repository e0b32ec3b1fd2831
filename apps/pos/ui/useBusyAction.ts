import { useCallback, useRef, useState } from 'react';

/**
 * One action at a time, for a form and its buttons. The guard is set before anything is drawn, so a double tap
 * starts the work once.
 */
export function useBusyAction() {
  const [busy, setBusy] = useState(false);
  const isRunning = useRef(false);

  const run = useCallback(async (work: () => Promise<unknown>, onFailure: (error: unknown) => unknown) => {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    try {
      await work();
    } catch (error) {
      await onFailure(error);
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }, []);

  return { busy, run, isRunning };
}

/** The same for an action on one of several things, which knows what it is working on. */
export function useActionOn<Target extends string | object>(
  work: (target: Target) => Promise<unknown>,
  onFailure: (error: unknown) => unknown,
) {
  const { busy, run } = useBusyAction();
  const [latest, setLatest] = useState<Target | null>(null);
  const start = (target: Target) =>
    run(() => {
      setLatest(target);
      return work(target);
    }, onFailure);
  return { target: busy ? latest : null, start };
}
