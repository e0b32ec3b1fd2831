import { AppState } from 'react-native';
import type { ReadableStore } from '@/lib/store';

export const appStateSource: ReadableStore<string> = {
  get: () => AppState.currentState,
  subscribe(listener) {
    const subscription = AppState.addEventListener('change', listener);
    return () => subscription.remove();
  },
};
