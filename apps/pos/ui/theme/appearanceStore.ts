/*
 * Holds the appearance choice in memory and keeps it in step with storage. `load` fills it and
 * sets `ready` whatever the outcome, while `setPreference` writes to storage first and changes the
 * store afterwards. A failed read or write becomes a message in `preferenceError` instead of a
 * rejection.
 */
import { createStore, patchStore } from '@/lib/store';
import { type AppearancePreference, loadAppearance, saveAppearance } from './appearanceStorage';

interface Appearance {
  ready: boolean;
  preference: AppearancePreference;
  savingPreference: boolean;
  preferenceError: string | null;
}

export function createAppearanceStore() {
  const store = createStore<Appearance>({
    ready: false,
    preference: 'system',
    savingPreference: false,
    preferenceError: null,
  });

  async function load(): Promise<void> {
    try {
      // Sets both in one patch, so nobody sees `ready` with a preference still to come.
      patchStore(store, { ready: true, preference: (await loadAppearance()) ?? 'system' });
    } catch {
      const preferenceError = 'Your saved appearance could not be loaded. Choose it again to save it.';
      patchStore(store, { ready: true, preferenceError });
    }
  }

  /** A choice is applied only once it is stored, so what is on screen is what a restart brings back. */
  async function setPreference(preference: AppearancePreference): Promise<boolean> {
    // No await lies between this check and the patch below, so a second call in the same tick is
    // refused.
    if (store.get().savingPreference) return false;
    patchStore(store, { savingPreference: true, preferenceError: null });
    try {
      await saveAppearance(preference);
      patchStore(store, { savingPreference: false, preference });
      return true;
    } catch {
      const preferenceError = 'Appearance could not be saved. Please try again.';
      patchStore(store, { savingPreference: false, preferenceError });
      return false;
    }
  }

  return { get: store.get, subscribe: store.subscribe, load, setPreference };
}
