import { keepTrying } from '@/app/backend/keepTrying';
import { parseJson } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { object, objects, text } from '@/lib/looseValues';
import { onceSucceeded } from '@/lib/singleFlight';
import { createStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { keyValue } from '@/platform/keyValue';
import type { Notice, NoticeInput } from '@/ui/notices/notice';
import { clearNotices, noticeStore, showNotices } from '@/ui/notices/showNotices';
import { selectedLocationId } from '../model/authState';
import { session } from './sessionStore';

const KEY = 'korvel.lasting-notices.v1';

/** One with actions belongs to work that raises it again by itself. */
const outlivesTheApp = ({ lasting, actions, isPassing }: Notice) => lasting && !actions && !isPassing;

function restoredBill(stored: unknown): Notice['bill'] {
  const { id, name } = object(stored);
  return id ? { id: text(id), name: text(name) } : undefined;
}

const restored = ({ kind, title, message, order, trouble, bill }: Record<string, unknown>): NoticeInput => ({
  kind: kind === 'success' || kind === 'info' ? kind : 'error',
  lasting: true,
  title: text(title),
  message: text(message),
  order: text(order) || undefined,
  trouble: text(trouble) || undefined,
  bill: restoredBill(bill),
});

export type KeptNotice = Record<string, unknown>;

/** What the device holds, of every location. */
let saved: KeptNotice[] = [];

const kept = createStore<KeptNotice[] | null>(null);

/** The same for others to follow, once it has been read. A notice goes only when it is dismissed or taken back. */
export const keptNotices: ReadableStore<KeptNotice[] | null> = kept;

const load = onceSucceeded(async () => {
  saved = objects(parseJson(await keyValue.getItem(KEY)));
});

function save(locationId: string) {
  const elsewhere = saved.filter((notice) => notice.locationId !== locationId);
  const here = noticeStore.get().filter(outlivesTheApp);
  const next = [
    ...elsewhere,
    ...here.map(({ kind, title, message, order, trouble, bill }) => ({
      locationId,
      kind,
      title,
      message,
      order,
      trouble,
      bill,
    })),
  ];
  kept.set(next);
  if (JSON.stringify(next) === JSON.stringify(saved)) return;
  saved = next;
  keyValue
    .setItem(KEY, JSON.stringify(next))
    .catch((error) => console.warn('[Notices] Could not be stored', error));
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
    // One that was stored before notices had a location is taken for this one's.
    const here = saved.filter((notice) => (notice.locationId ?? locationId) === locationId);
    saved = saved.filter((notice) => !here.includes(notice));
    showNotices(here.map(restored));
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
