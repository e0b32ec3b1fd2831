import { useSyncExternalStore } from 'react';
import type { ReadableStore } from './store';

/** Redraws when the store changes, or only when the selected piece does. `select` must not build new objects. */
export function useStore<State>(store: ReadableStore<State>): State;
export function useStore<State, Piece>(store: ReadableStore<State>, select: (state: State) => Piece): Piece;
export function useStore<State>(store: ReadableStore<State>, select?: (state: State) => unknown) {
  return useSyncExternalStore(store.subscribe, () => (select ? select(store.get()) : store.get()));
}
