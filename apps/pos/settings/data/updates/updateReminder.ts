import { clamp } from '@/lib/clamp';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { createTimer } from '@/lib/timer';
import { isAppActive, onAppStateChange } from '@/platform/appState';

const REMIND_AFTER_MS = 5 * 60_000;

/** A dismissed toast stays hidden by its id, so each return of the notice is a new generation. */
type UpdateReminder = { visible: boolean; generation: number };

/** Brings a dismissed update notice back after five minutes. */
export function createUpdateReminder() {
  const store = createStore<UpdateReminder>({ visible: true, generation: 0 });
  const timer = createTimer();
  let dueAt: number | null = null;

  function show() {
    timer.cancel();
    dueAt = null;
    store.set({ visible: true, generation: store.get().generation + 1 });
  }

  function arm() {
    if (dueAt !== null && isAppActive()) timer.start(clamp(dueAt - Date.now(), 0, REMIND_AFTER_MS), show);
    else timer.cancel();
  }

  function onDismiss() {
    patchStore(store, { visible: false });
    dueAt = Date.now() + REMIND_AFTER_MS;
    arm();
  }

  const start = (): Unsubscribe => joined([onAppStateChange(arm), timer.cancel]);
  return { state: store as ReadableStore<UpdateReminder>, show, onDismiss, start };
}
