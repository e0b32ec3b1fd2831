import { parseJson } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { objects, text } from '@/lib/looseValues';
import { keyValue } from '@/platform/keyValue';
import { isPersistent, type Notice, type NoticeInput } from './notice';
import { noticeStore, showNotices } from './showNotices';

const KEY = 'korvel.lasting-notices.v1';

/** One with actions belongs to work that raises it again by itself. */
const outlivesTheApp = (notice: Notice) => notice.lasting && isPersistent(notice) && !notice.actions;

const restored = ({ kind, title, message }: Record<string, unknown>): NoticeInput => ({
  kind: kind === 'success' || kind === 'info' ? kind : 'error',
  size: 'large',
  lasting: true,
  title: text(title),
  message: text(message),
});

/** What the device holds, once it has been read. Only then may it be replaced. */
let saved: string | null = null;
let hasBegun = false;

function save() {
  const kept = noticeStore.get().filter(outlivesTheApp);
  const json = JSON.stringify(kept.map(({ kind, title, message }) => ({ kind, title, message })));
  if (saved === null || json === saved) return;
  saved = json;
  keyValue.setItem(KEY, json).catch((error) => console.warn('[Notices] Could not be stored', error));
}

async function restore() {
  const json = await keyValue.getItem(KEY).catch(() => null);
  saved = json ?? '[]';
  showNotices(objects(parseJson(json)).map(restored));
  save();
}

/**
 * Keeps lasting news on the device until staff dismiss it, and brings it back after a restart: once, though a change of
 * location begins the keeping anew.
 */
export function keepLastingNotices(): Unsubscribe {
  if (!hasBegun) void restore();
  hasBegun = true;
  return noticeStore.subscribe(save);
}
