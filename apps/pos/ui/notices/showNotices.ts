import { checkPosConnection, isPosOffline } from '@/app/backend/posConnection';
import { backendNow } from '@/lib/backendTime';
import { errorMessage } from '@/lib/errors';
import { isConnectionError } from '@/lib/posErrorMessages';
import { createStore, type ReadableStore } from '@/lib/store';
import { isPersistent, type Notice, type NoticeInput } from './notice';
import { isPassiveConnectionNotice } from './passiveNotice';

const SHORT_NOTICE_MS = 4_500;

const notices = createStore<Notice[]>([]);
/** The first few are for notices that a form draws beside these. */
let lastId = 9;

/** The notices raised through `showNotices`, for a toast stack to draw. */
export const noticeStore: ReadableStore<Notice[]> = notices;

function remove(ids: number[]) {
  const kept = notices.get().filter(({ id }) => !ids.includes(id));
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
    ...(notice.lasting && { raisedAt: notice.raisedAt ?? backendNow() }),
    id,
    onDismiss() {
      remove([id]);
      notice.onDismiss?.();
    },
  };
}

/**
 * Replaces the notices on screen, but news of background work leaves the answer to what staff have just done.
 * Those that only repeat that the device is offline are dropped.
 */
export function showNotices(raised: NoticeInput[]): void {
  const shown = raised.filter(isWorthShowing).map(numbered);
  if (shown.length === 0) return;
  const isAside = shown.every(({ background }) => background);
  const isUnread = ({ title, unreadUntil = 0 }: Notice) =>
    Date.now() < unreadUntil && shown.every((notice) => notice.title !== title);
  const kept = notices
    .get()
    .filter((notice) => notice.lasting || (isAside && !notice.background) || isUnread(notice));
  notices.set([...kept, ...shown]);
  const shortLived = shown.filter((notice) => !isPersistent(notice));
  setTimeout(() => remove(shortLived.map(({ id }) => id)), SHORT_NOTICE_MS);
}

/** The usual error notice: what was tried as the title, the failure's own sentence beneath. */
export function showFailure(title: string, error: unknown, fallback = 'Please try again.'): void {
  showNotices([{ kind: 'error', title, message: errorMessage(error, fallback) }]);
}

/** The same in a large notice, which stays until staff dismiss it or something else is told. */
export function showLargeFailure(title: string, error: unknown, fallback = 'Please try again.'): void {
  showNotices([{ kind: 'error', size: 'large', title, message: errorMessage(error, fallback) }]);
}

/** Large for a refusal, which says what to do next in more words than a small notice holds. */
export function showRefusal(title: string, error: unknown, fallback?: string): void {
  const show = isConnectionError(error) ? showFailure : showLargeFailure;
  show(title, error, fallback);
}

/** Takes back the notices of these troubles, which have passed. With an `order`, the news of others stays. */
export function withdrawNotices(troubles: readonly string[], order?: string): void {
  const isOver = ({ trouble, title, order: subject = order }: Notice) =>
    troubles.includes(trouble ?? title) && (order === undefined || subject === order);
  remove(notices.get().flatMap((notice) => (isOver(notice) ? [notice.id] : [])));
}

export type LastingNotice = Pick<
  Notice,
  'kind' | 'title' | 'message' | 'order' | 'trouble' | 'isUnseen' | 'isPassing'
>;

/** For news that no later notice may hide, and that hides none itself. Of each title and order only the latest stays. */
export function showLastingNotice(notice: LastingNotice): void {
  const others = notices.get().filter(({ title, order }) => title !== notice.title || order !== notice.order);
  notices.set([...others, numbered({ ...notice, lasting: true })]);
}

export function clearNotices(): void {
  notices.set([]);
}
