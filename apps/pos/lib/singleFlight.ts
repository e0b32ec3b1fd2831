/** Callers that arrive while the work runs share that run. */
export function singleFlight<Args extends unknown[], Result>(work: (...args: Args) => Promise<Result>) {
  let running: Promise<Result> | null = null;
  return (...args: Args): Promise<Result> => {
    running ??= work(...args).finally(() => {
      running = null;
    });
    return running;
  };
}

/** Runs the work once and remembers its result. A failure is forgotten, so the next call tries again. */
export function onceSucceeded<Result>(work: () => Promise<Result>): () => Promise<Result> {
  let result: Promise<Result> | null = null;
  return () => {
    result ??= work().catch((error: unknown) => {
      result = null;
      throw error;
    });
    return result;
  };
}

/** One flight for each key: callers that arrive with the key of a running one share it. */
export function createKeyedFlights<Result>() {
  const running = new Map<string, Promise<Result>>();
  return (key: string, work: () => Promise<Result>): Promise<Result> => {
    const flight = running.get(key) ?? work().finally(() => running.delete(key));
    running.set(key, flight);
    return flight;
  };
}

/** Any number of calls that arrive while the work runs cause one more run, right after it. */
export function withRerun(work: () => Promise<void>): () => Promise<void> {
  let requested = false;
  let running: Promise<void> | null = null;
  async function drain() {
    try {
      while (requested) {
        requested = false;
        await work().catch((error: unknown) => {
          // What has been asked for meanwhile may well succeed.
          if (!requested) throw error;
        });
      }
    } finally {
      running = null;
    }
  }
  return () => {
    requested = true;
    running ??= Promise.resolve().then(drain);
    return running;
  };
}
