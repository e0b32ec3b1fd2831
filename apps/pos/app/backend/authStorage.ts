import type { TextStorage } from '@/platform/keyValue';
import { secureStore } from '@/platform/secureStore';

const unsaved = new Map<string, string>();

/** A renewed session that cannot be written is held in memory, or a full disk would fail every request. */
export const authStorage: TextStorage = {
  getItem: async (key) => unsaved.get(key) ?? secureStore.getItem(key),
  async setItem(key, value) {
    try {
      await secureStore.setItem(key, value);
      unsaved.delete(key);
    } catch (error) {
      console.warn('[Session] Could not be stored', error);
      unsaved.set(key, value);
    }
  },
  removeItem(key) {
    unsaved.delete(key);
    return secureStore.removeItem(key);
  },
};
