import { useEffect } from 'react';
import { showLargeFailure, withdraw } from './showNotices';

/** Tells staff of a failure, until there is another or none, or the screen that has it has gone. */
export function useTroubleNotice(title: string, failure: unknown, fallback: string): void {
  useEffect(() => {
    if (!failure) return;
    showLargeFailure(title, failure, fallback);
    return () => withdraw(title);
  }, [title, failure, fallback]);
}
