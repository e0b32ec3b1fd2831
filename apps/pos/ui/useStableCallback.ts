import { useCallback, useInsertionEffect, useRef } from 'react';

/** One function for the component's whole life that calls the latest `callback`. Not for use while drawing. */
export function useStableCallback<Args extends unknown[], Result>(
  callback: (...args: Args) => Result,
): (...args: Args) => Result {
  const latest = useRef(callback);
  // Updated before any layout effect runs, a child's included.
  useInsertionEffect(() => {
    latest.current = callback;
  });
  return useCallback((...args) => latest.current(...args), []);
}
