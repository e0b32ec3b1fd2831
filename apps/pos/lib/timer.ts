export interface Timer {
  /** Replaces the pending call, if there is one. */
  start(delayMs: number, run: () => void): void;
  cancel(): void;
  isPending(): boolean;
}

/** A slot for at most one pending time-out. */
export function createTimer(): Timer {
  let handle: ReturnType<typeof setTimeout> | null = null;
  const cancel = () => {
    if (handle !== null) clearTimeout(handle);
    handle = null;
  };
  return {
    start(delayMs, run) {
      cancel();
      handle = setTimeout(() => {
        handle = null;
        run();
      }, delayMs);
    },
    cancel,
    isPending: () => handle !== null,
  };
}
