import { hasPassed } from '@/lib/hasPassed';
import type { TextStorage } from '@/platform/keyValue';
import { secureStore } from '@/platform/secureStore';

/** The keystore can be late after a restart of the tablet. */
const READABLE_WITHIN_MS = 20_000;

const unsaved = new Map<string, string>();
let isReadable = false;
let unreadableSince: number | null = null;

/**
 * Android can lose the key of what is stored, and then fails every read for good. So where none has ever succeeded there
 * is no session, and the owner can sign in again.
 */
async function read(key: string): Promise<string | null> {
  try {
    const value = await secureStore.getItem(key);
    isReadable = true;
    return value;
  } catch (error) {
    unreadableSince ??= Date.now();
    if (isReadable || !hasPassed(unreadableSince, READABLE_WITHIN_MS)) throw error;
    console.warn('[Session] Could not be read', error);
    return null;
  }
}

/** A renewed session that cannot be written is held in memory, or a full disk would fail every request. */
export const authStorage: TextStorage = {
  getItem: async (key) => unsaved.get(key) ?? read(key),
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
