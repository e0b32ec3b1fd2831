import type { TextStorage } from '@/platform/keyValue';
import type { Notice } from '@/ui/notices/notice';
import { showNotices } from '@/ui/notices/showNotices';

/** What staff are told when the value may have stood for money, an order, a booking or work of theirs. */
export type UnreadableWarning = Required<Pick<Notice, 'title' | 'message'>>;

/**
 * The JSON stored under a key, as `parse` reads it; null when there is none, or none that can be read. With a `warning`,
 * such a text is kept beside it, untouched. A storage that fails still rejects.
 */
export async function readStored<Value>(
  storage: TextStorage,
  key: string,
  parse: (json: unknown) => Value,
  warning?: UnreadableWarning,
): Promise<Value | null> {
  const text = await storage.getItem(key);
  if (!text) return null;
  try {
    return parse(JSON.parse(text));
  } catch {
    console.warn(`[Storage] ${key} could not be read`);
    if (!warning) return null;
    await storage.setItem(`${key}.unreadable`, text);
    await storage.removeItem(key);
    showNotices([{ ...warning, kind: 'error', lasting: true }]);
    return null;
  }
}
