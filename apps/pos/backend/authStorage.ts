import { forgivingStorage } from '@/platform/forgivingStorage';
import type { TextStorage } from '@/platform/keyValue';
import { secureStore } from '@/platform/secureStore';

/** The keystore can be late after a restart of the tablet. */
const READABLE_WITHIN_MS = 20_000;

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
    if (isReadable || Date.now() - unreadableSince < READABLE_WITHIN_MS) throw error;
    console.warn('[Session] Could not be read', error);
    return null;
  }
}

/** A renewed session that could not be held would fail every request. */
export const authStorage: TextStorage = forgivingStorage({ ...secureStore, getItem: read });
