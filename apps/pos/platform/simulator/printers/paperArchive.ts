/*
 * Mirrors the received entries into IndexedDB and brings the newest back after a reload. Loading
 * is the first task in the queue and each later change adds a save, so saves run one at a time and
 * in order.
 */
import { createSerialQueue } from '@/lib/serialQueue';
import type { Store } from '@/lib/store';
import type { Received } from './printerBench';

const SHELF = 'received';
const KEPT_OVER_RELOAD = 100;

function answerOf<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

function save(archive: IDBDatabase, before: Received[], after: Received[]): Promise<unknown> {
  const transaction = archive.transaction(SHELF, 'readwrite');
  const shelf = transaction.objectStore(SHELF);
  // Entries are compared by identity. A write that was carried on is a new object under the old
  // id, so the delete has to come before the put or it would remove the new one.
  for (const entry of before) if (!after.includes(entry)) shelf.delete(entry.id);
  for (const entry of after) if (!before.includes(entry)) shelf.put(entry);
  return new Promise((ended) => {
    transaction.oncomplete = ended;
    transaction.onabort = ended;
  });
}

/**
 * Paper does not vanish when the app restarts, and pages are too large for `savedStore`. The returned function
 * waits until the paper is loaded and everything on it is saved.
 */
export function keepPaper(received: Store<Received[]>): () => Promise<void> {
  const inTurn = createSerialQueue();
  void inTurn(async () => {
    const opening = indexedDB.open('simulator-paper');
    opening.onupgradeneeded = () => opening.result.createObjectStore(SHELF, { keyPath: 'id' });
    const archive = await answerOf(opening);
    let saved: Received[] = await answerOf(archive.transaction(SHELF).objectStore(SHELF).getAll());
    const earlier = saved.slice(-KEPT_OVER_RELOAD);
    received.subscribe(() => {
      const [before, after] = [saved, received.get()];
      saved = after;
      void inTurn(() => save(archive, before, after));
    });
    // Done after subscribing, so that this very change is saved: entries that came in during
    // loading are put, and of 130 stored ones the oldest 30 are deleted.
    received.update((since) => [...earlier, ...since]);
  });
  return () => inTurn(async () => {});
}
