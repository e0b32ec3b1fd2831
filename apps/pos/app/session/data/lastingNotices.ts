import { keepTrying } from '@/app/backend/keepTrying';
import { backendNow } from '@/lib/backendTime';
import { errorMessage } from '@/lib/errors';
import { parseJson, sameJson } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { objects, text, wholeNumber } from '@/lib/looseValues';
import { customerErrorMessage } from '@/lib/posErrorMessages';
import { onceSucceeded } from '@/lib/singleFlight';
import { createStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { keyValue } from '@/platform/keyValue';
import type { Notice, NoticeInput } from '@/ui/notices/notice';
import {
  clearNotices,
  type LastingNotice,
  noticeStore,
  showFailure,
  showLastingNotice,
  showNotices,
  withdrawNotices,
} from '@/ui/notices/showNotices';
import { selectedLocationId, staffedLocationId } from '../model/authState';
import { session } from './sessionStore';

const KEY = 'korvel.lasting-notices.v1';

/** One with actions belongs to work that raises it again by itself. */
const outlivesTheApp = ({ lasting, actions, isPassing }: Notice) => lasting && !actions && !isPassing;

const restored = ({ kind, raisedAt, title, message, order, trouble }: KeptNotice): NoticeInput => ({
  kind: kind === 'success' || kind === 'info' ? kind : 'error',
  lasting: true,
  raisedAt: wholeNumber(raisedAt) ?? undefined,
  title: text(title),
  message: text(message),
  order: text(order) || undefined,
  trouble: text(trouble) || undefined,
});

export type KeptNotice = Record<string, unknown>;

const kept = createStore<KeptNotice[] | null>(null);

/** What the device holds, of every location, once it has been read. One goes only when it is dismissed or taken back. */
export const keptNotices: ReadableStore<KeptNotice[] | null> = kept;

const load = onceSucceeded(async () => {
  kept.set(objects(parseJson(await keyValue.getItem(KEY))));
});

/** One that was stored before notices had a location is taken for that of whoever asks first. */
const isFor = (notice: KeptNotice, locationId: string) => (notice.locationId ?? locationId) === locationId;

function store(notices: KeptNotice[]) {
  kept.set(notices);
  keyValue
    .setItem(KEY, JSON.stringify(notices))
    .catch((error) => console.warn('[Notices] Could not be stored', error));
}

function save(locationId: string) {
  const before = kept.get() ?? [];
  const here = noticeStore.get().filter(outlivesTheApp);
  const next = [
    ...before.filter((notice) => !isFor(notice, locationId)),
    ...here.map(({ kind, raisedAt, title, message, order, trouble }) => ({
      locationId,
      kind,
      raisedAt,
      title,
      message,
      order,
      trouble,
    })),
  ];
  if (!sameJson(next, before)) store(next);
}

const isHere = (locationId: string | null) => selectedLocationId(session.get()) === locationId;

function changeKept(change: (notices: KeptNotice[]) => KeptNotice[]) {
  load()
    .then(() => store(change(kept.get() ?? [])))
    .catch((error) => console.warn('[Notices] Could not be kept', error));
}

/** For news of work at a location that the device may have left since. It then waits there for the device's return. */
export function showLastingNoticeAt(locationId: string | null, notice: LastingNotice): void {
  const isReplaced = (other: KeptNotice) =>
    other.locationId === locationId && other.title === notice.title && other.order === notice.order;
  if (isHere(locationId)) showLastingNotice(notice);
  else
    changeKept((notices) => [
      ...notices.filter((other) => !isReplaced(other)),
      { ...notice, locationId, raisedAt: backendNow() },
    ]);
}

/**
 * The same for what staff have just asked for. Once they have locked the till, or turned to something else, it must outlast
 * the next PIN or notice, and say what it is about.
 */
export function showNoticeAt(
  locationId: string,
  subject: string,
  notice: NoticeInput,
  isAttended = staffedLocationId(session.get()) === locationId,
): void {
  if (isAttended) {
    showNotices([notice]);
  } else {
    // Beside the subject, a raw text would be reworded away with it.
    const message = `${subject}: ${customerErrorMessage(notice.message ?? '')}`;
    showLastingNoticeAt(locationId, { ...notice, message, order: subject });
  }
}

/** The same for a plain failure, which `show` tells to staff who are still there. */
export function tellOfFailure(
  locationId: string,
  subject: string,
  title: string,
  error: unknown,
  { show = showFailure, fallback = 'Please try again.' } = {},
): void {
  if (staffedLocationId(session.get()) === locationId) show(title, error, fallback);
  else showNoticeAt(locationId, subject, { kind: 'error', title, message: errorMessage(error, fallback) });
}

/** Takes such news back, wherever the device is by now. */
export function withdrawNoticesAt(locationId: string | null, trouble: string): void {
  const isOver = (other: KeptNotice) => other.locationId === locationId && other.trouble === trouble;
  if (isHere(locationId)) withdrawNotices([trouble]);
  else changeKept((notices) => notices.filter((other) => !isOver(other)));
}

/**
 * Keeps a location's lasting news on the device until staff there dismiss it, and brings it back after a restart, or
 * after the device has worked elsewhere. When stopped, it takes every notice of the location off the screen.
 */
export function keepLastingNotices(locationId: string): Unsubscribe {
  const stay = new AbortController();
  let stopSaving = () => {};
  async function bringBack() {
    await load();
    if (stay.signal.aborted) return;
    showNotices((kept.get() ?? []).filter((notice) => isFor(notice, locationId)).map(restored));
    save(locationId);
    stopSaving = noticeStore.subscribe(() => save(locationId));
  }
  // Until they have been read, none is stored in their place.
  keepTrying(bringBack, stay.signal, (error) => console.warn('[Notices] Could not be read', error));
  return () => {
    stay.abort();
    stopSaving();
    clearNotices();
  };
}

/** A location's notices stay with it: the next one's staff can do nothing about them. */
export function followNotices(): Unsubscribe {
  return storeEffect(
    session,
    (state) => [selectedLocationId(state)],
    (state) => {
      const locationId = selectedLocationId(state);
      return locationId ? keepLastingNotices(locationId) : undefined;
    },
  );
}
