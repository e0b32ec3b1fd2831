import { parseJson } from '@/lib/json';
import { createStore, type Store } from '@/lib/store';

/** Hardware does not forget when the app restarts: this store survives a reload of the page. */
export function savedStore<State>(name: string, initial: State): Store<State> {
  const key = `simulator:${name}`;
  const store = createStore((parseJson(localStorage.getItem(key)) as State | undefined) ?? initial);
  store.subscribe(() => localStorage.setItem(key, JSON.stringify(store.get())));
  return store;
}
