import type { Unsubscribe } from '@/lib/listeners';
import { appStateSource } from './appStateSource';

export function isAppActive(): boolean {
  return appStateSource.get() === 'active';
}

/** Not quite the opposite of active: just after launch the state is neither. */
export function isAppBackgrounded(): boolean {
  const state = appStateSource.get();
  return state === 'background' || state === 'inactive';
}

/** Called at every change of the app's state, with whether it is now active. */
export function onAppStateChange(listener: (active: boolean) => void): Unsubscribe {
  return appStateSource.subscribe(() => listener(isAppActive()));
}
