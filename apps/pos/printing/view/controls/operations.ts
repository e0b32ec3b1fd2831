import { createContext, useContext, useMemo } from 'react';
import { useBusyAction } from '@/ui/useBusyAction';
import { useStableCallback } from '@/ui/useStableCallback';

/** One operation at a time for a group of controls, all of which are disabled while it runs. */
export interface Operations {
  busy: boolean;
  isRunning(): boolean;
  /** Does nothing while another runs. */
  run(action: () => unknown): Promise<void>;
}

export const OperationsContext = createContext<Operations | null>(null);

export function useOperations(): Operations {
  const operations = useContext(OperationsContext);
  if (!operations) throw new Error('useOperations must be used within OperationsContext.');
  return operations;
}

export function useOperationGuard(
  onFailure: (error: unknown) => void,
  afterEach?: () => unknown,
): Operations {
  const { busy, run: runAlone, isRunning: running } = useBusyAction();
  const isRunning = useStableCallback(() => running.current);
  const run = useStableCallback((action: () => unknown) =>
    runAlone(async () => {
      try {
        await action();
      } finally {
        await afterEach?.();
      }
    }, onFailure),
  );
  return useMemo(() => ({ busy, isRunning, run }), [busy, isRunning, run]);
}
