import { AppState } from 'react-native';
import { runOnUIAsync } from 'react-native-worklets';
import { createStore, type ReadableStore } from '@/lib/store';

const state = createStore<string>(AppState.currentState);

/** Resolves once Android's main thread is done with what it is at, whether or not the app is in front. */
const endOfTurn = () =>
  runOnUIAsync(() => {
    'worklet';
  });

AppState.addEventListener('change', async (next) => {
  // A USB printer that is switched on starts the app on top of itself: Android pauses and resumes it within one turn, and
  // nobody has left.
  if (next !== 'active') await endOfTurn();
  state.set(AppState.currentState);
});

export const appStateSource: ReadableStore<string> = state;
