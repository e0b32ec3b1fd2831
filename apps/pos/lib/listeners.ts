export type Unsubscribe = () => void;

/** Ends all of these, in their order. */
export const joined =
  (stops: readonly Unsubscribe[]): Unsubscribe =>
  () => {
    for (const stop of stops) stop();
  };

export interface Listeners<Args extends unknown[] = []> {
  add(listener: (...args: Args) => void): Unsubscribe;
  /** Calls the listeners in the order they were added. */
  emit(...args: Args): void;
  count(): number;
}

export function createListeners<Args extends unknown[] = []>(): Listeners<Args> {
  const listeners = new Set<(...args: Args) => void>();
  return {
    add(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    emit(...args) {
      // A listener may add or remove others: the added ones wait for the next event.
      for (const listener of [...listeners]) if (listeners.has(listener)) listener(...args);
    },
    count: () => listeners.size,
  };
}
