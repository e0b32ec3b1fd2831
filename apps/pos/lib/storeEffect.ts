import type { Unsubscribe } from './listeners';
import type { ReadableStore } from './store';

/** The signal is aborted, and the returned function called, when the inputs change or the effect is stopped. */
type Effect<State> = (state: State, signal: AbortSignal) => Unsubscribe | undefined;

const areSame = (a: unknown[], b: unknown[]) => a.every((input, index) => Object.is(input, b[index]));

/** Runs work now, and afresh whenever one of the inputs it reads from a store changes. */
export function storeEffect<State>(
  store: ReadableStore<State>,
  inputsOf: (state: State) => unknown[],
  effect: Effect<State>,
): Unsubscribe {
  let inputs: unknown[] | null = null;
  let endRun = () => {};
  let isStarting = false;
  let isOver = false;

  function follow() {
    // An effect may write to the store; it is then run again once it has returned.
    if (isStarting || isOver) return;
    const next = inputsOf(store.get());
    if (inputs && areSame(inputs, next)) return;
    inputs = next;
    isStarting = true;
    try {
      endRun();
      // The clean-up may have stopped the effect itself.
      if (isOver) return;
      const run = new AbortController();
      const cleanUp = effect(store.get(), run.signal);
      endRun = () => {
        endRun = () => {};
        run.abort();
        cleanUp?.();
      };
    } finally {
      isStarting = false;
    }
    follow();
  }

  const unsubscribe = store.subscribe(follow);
  follow();
  return () => {
    isOver = true;
    unsubscribe();
    endRun();
  };
}
