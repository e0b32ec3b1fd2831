export interface LatestRequest {
  /** Aborts the request before it. Check the signal after every await: aborted means stale. */
  begin(): AbortSignal;
  cancel(): void;
}

/** The guard that keeps a late answer from overwriting a newer one. */
export function createLatestRequest(): LatestRequest {
  let current: AbortController | null = null;
  return {
    begin() {
      current?.abort();
      current = new AbortController();
      return current.signal;
    },
    cancel: () => current?.abort(),
  };
}
