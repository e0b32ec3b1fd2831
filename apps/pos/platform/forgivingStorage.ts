import type { TextStorage } from './keyValue';

/** What cannot be written, as on a full disk, is held in memory until it next can, so that its owner can carry on. */
export function forgivingStorage(storage: TextStorage): TextStorage {
  const unwritten = new Map<string, string | null>();

  async function write(key: string, value: string | null) {
    try {
      await (value === null ? storage.removeItem(key) : storage.setItem(key, value));
      unwritten.delete(key);
    } catch (error) {
      console.warn(`[Storage] ${key} could not be written`, error);
      unwritten.set(key, value);
    }
  }

  return {
    getItem: async (key) => {
      const held = unwritten.get(key);
      return held === undefined ? storage.getItem(key) : held;
    },
    setItem: write,
    removeItem: (key) => write(key, null),
  };
}
