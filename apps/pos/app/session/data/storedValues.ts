import { createKeyedQueue } from '@/lib/serialQueue';
import type { TextStorage } from '@/platform/keyValue';
import type { Notice } from '@/ui/notices/notice';
import { showNotices } from '@/ui/notices/showNotices';

/** What staff are told when the value may have stood for money, an order, a booking or work of theirs. */
export type UnreadableWarning = Required<Pick<Notice, 'title' | 'message'>>;

const inTurn = createKeyedQueue();

export const warnOfUnreadable = (warning: UnreadableWarning): void =>
  showNotices([{ ...warning, kind: 'error', lasting: true }]);

async function putAside(storage: TextStorage, key: string, text: string, warning?: UnreadableWarning) {
  let place = `${key}.unreadable`;
  if (await storage.getItem(place)) place += `.${Date.now()}`;
  await storage.setItem(place, text);
  console.warn(`[Storage] ${key} could not be read and was put aside`);
  if (warning) warnOfUnreadable(warning);
}

/**
 * The JSON stored under a key, as `parse` reads it; null when there is none. A value that is not JSON, or that
 * `parse` throws at, is moved untouched to a key of its own and counts as none. A storage that fails still rejects.
 */
export function readStored<Value>(
  storage: TextStorage,
  key: string,
  parse: (json: unknown) => Value,
  warning?: UnreadableWarning,
): Promise<Value | null> {
  return inTurn(key, async () => {
    const text = await storage.getItem(key);
    if (!text) return null;
    try {
      return parse(JSON.parse(text));
    } catch {
      await putAside(storage, key, text, warning);
      if ((await storage.getItem(key)) === text) await storage.removeItem(key);
      return null;
    }
  });
}
