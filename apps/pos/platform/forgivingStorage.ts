import type { TextStorage } from './keyValue';

/**
 * What cannot be written, as on a full disk, is held in memory until it next can, so that its owner can carry on. A
 * removal can fail, or a session that staff have ended would be back after a restart.
 */
export function forgivingStorage(storage: TextStorage): TextStorage {
  const unwritten = new Map<string, string>();
  return {
    getItem: async (key) => unwritten.get(key) ?? storage.getItem(key),
    async setItem(key, value) {
      try {
        await storage.setItem(key, value);
        unwritten.delete(key);
      } catch (error) {
        console.warn(`[Storage] ${key} could not be written`, error);
        unwritten.set(key, value);
      }
    },
    removeItem(key) {
      unwritten.delete(key);
      return storage.removeItem(key);
    },
  };
}
