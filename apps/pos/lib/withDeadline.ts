interface Deadline {
  limitMs: number;
  signal?: AbortSignal | null;
  timedOut(): Error;
  cancelled(): Error;
}

/**
 * Runs work until it ends, the limit passes or the caller aborts. The first of these settles the promise, even
 * when the work ignores the signal it is given.
 */
export function withDeadline<Result>(
  work: (signal: AbortSignal) => PromiseLike<Result>,
  { limitMs, signal, timedOut, cancelled }: Deadline,
): Promise<Result> {
  if (signal?.aborted) return Promise.reject(cancelled());
  return new Promise((resolve, reject) => {
    const own = new AbortController();
    const release = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', cancel);
    };
    const giveUp = (error: Error) => {
      release();
      reject(error);
      own.abort();
    };
    const cancel = () => giveUp(cancelled());
    const timer = setTimeout(() => giveUp(timedOut()), limitMs);
    signal?.addEventListener('abort', cancel);

    // Started a moment later, so that a caller who aborts straight away sends nothing.
    Promise.resolve()
      .then(() => (own.signal.aborted ? Promise.reject(cancelled()) : work(own.signal)))
      .finally(release)
      .then(resolve, reject);
  });
}
