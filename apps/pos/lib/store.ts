import { createListeners, type Unsubscribe } from './listeners';

export interface ReadableStore<State> {
  get(): State;
  subscribe(listener: () => void): Unsubscribe;
}

export interface Store<State> extends ReadableStore<State> {
  /** Listeners hear of it only when the value is a different one. */
  set(next: State): void;
  update(change: (current: State) => State): void;
}

/** A value that lives outside React. Views read it with `useStore`. */
export function createStore<State>(initial: State): Store<State> {
  let state = initial;
  const listeners = createListeners();
  const set = (next: State) => {
    if (Object.is(next, state)) return;
    state = next;
    listeners.emit();
  };
  return { get: () => state, subscribe: listeners.add, set, update: (change) => set(change(state)) };
}

/** Changes some fields of a record; nobody is told when they already hold those values. */
export function patchStore<State extends object>(store: Store<State>, patch: Partial<State>): void {
  const state = store.get();
  const keys = Object.keys(patch) as (keyof State)[];
  if (keys.some((key) => !Object.is(patch[key], state[key]))) store.set({ ...state, ...patch });
}

/** Does the work, unless the store is busy with other work, and marks it as busy meanwhile. */
export async function runAlone<State extends { busy: boolean }>(
  store: Store<State>,
  work: () => Promise<unknown>,
  onFailure: (error: unknown) => void,
): Promise<void> {
  if (store.get().busy) return;
  const setBusy = (busy: boolean) => store.update((state) => ({ ...state, busy }));
  setBusy(true);
  try {
    await work();
  } catch (error) {
    onFailure(error);
  } finally {
    setBusy(false);
  }
}

/** Resolves as soon as the state passes the test. */
export function whenState<State>(
  store: ReadableStore<State>,
  test: (state: State) => boolean,
): Promise<void> {
  return new Promise((resolve) => {
    const stop = store.subscribe(check);
    function check() {
      if (!test(store.get())) return;
      stop();
      resolve();
    }
    check();
  });
}
