import { checkPosConnection, isPosOffline } from '@/backend/posConnection';
import { errorMessage } from '@/lib/errors';
import { createStore, type ReadableStore } from '@/lib/store';
import { isPersistent, type Notice, type NoticeInput } from './notice';
import { isPassiveConnectionNotice } from './passiveNotice';

const SHORT_NOTICE_MS = 4_500;

const notices = createStore<Notice[]>([]);
let lastId = 0;

/** The notices raised through `showNotices`, for a toast stack to draw. */
export const noticeStore: ReadableStore<Notice[]> = notices;

const keysOf = ({ key, title }: NoticeInput) => [key ?? title].flat();

const isAbout = (notice: Notice, keys: string[]) => keysOf(notice).some((key) => keys.includes(key));

function keepOnly(isKept: (notice: Notice) => boolean) {
  const kept = notices.get().filter(isKept);
  if (kept.length < notices.get().length) notices.set(kept);
}

function isWorthShowing(notice: NoticeInput): boolean {
  if (!isPassiveConnectionNotice(notice, isPosOffline())) return true;
  checkPosConnection();
  return false;
}

function numbered(notice: NoticeInput): Notice {
  const id = ++lastId;
  return {
    ...notice,
    id,
    onDismiss() {
      keepOnly((other) => other.id !== id);
      notice.onDismiss?.();
    },
  };
}

/**
 * Replaces the notices on screen, but for lasting ones about something else. Those that only repeat that the device is
 * offline are dropped.
 */
export function showNotices(raised: NoticeInput[]): void {
  const shown = raised.filter(isWorthShowing).map(numbered);
  if (shown.length === 0) return;
  const keys = shown.flatMap(keysOf);
  notices.set([...notices.get().filter((notice) => notice.lasting && !isAbout(notice, keys)), ...shown]);
  const shortLived = shown.filter((notice) => !isPersistent(notice));
  setTimeout(() => keepOnly((notice) => !shortLived.includes(notice)), SHORT_NOTICE_MS);
}

/** The usual error notice: what was tried as the title, the failure's own sentence beneath. */
export function showFailure(title: string, error: unknown, fallback = 'Please try again.'): void {
  showNotices([{ kind: 'error', title, message: errorMessage(error, fallback) }]);
}

/** The same in a large notice, which stays until staff dismiss it or something else is told. */
export function showLargeFailure(title: string, error: unknown, fallback = 'Please try again.'): void {
  showNotices([{ kind: 'error', size: 'large', title, message: errorMessage(error, fallback) }]);
}

/** Ends the notices about this, which has passed. */
export function withdraw(...keys: string[]): void {
  keepOnly((notice) => !isAbout(notice, keys));
}

export function clearNotices(): void {
  notices.set([]);
}

const leftAt = new Map<string, Notice[]>();

/** What lasts is about the location where it was raised, and waits there until the till is back. */
export function leaveNoticesAt(left: string | undefined, entered: string | undefined): void {
  const lasting = notices.get().filter((notice) => notice.lasting);
  if (left) leftAt.set(left, lasting);
  notices.set([...(left ? [] : lasting), ...(leftAt.get(entered ?? '') ?? [])]);
}
