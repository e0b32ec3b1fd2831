/*
 * Keeps a script update downloaded and decides when the app may reload into it. The periodic check
 * fetches, the service announces a pending key, and followService copies that key into the store.
 * Changes of the store, the keyboard or the app state work out the due time afresh and set or
 * cancel a single timer, whose handler asks once more before it reloads. None of this is connected
 * until start is called, and the function that start returns disconnects it.
 */
import { foregroundTask } from '@/backend/foregroundTask';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { createTimer } from '@/lib/timer';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import type { ScriptUpdateService } from '@/platform/scriptUpdateService';
import { softKeyboard } from '@/platform/softKeyboard';
import { printersAtRest } from '@/printing/data/printers/printerQueues';
import type { UpdateCheckResult } from '../../model/releaseManifest';
import { createUpdateReminder } from './updateReminder';

const CHECK_EVERY_MS = 5 * 60_000;
const IDLE_BEFORE_RELOAD_MS = 60_000;
const RETRY_RELOAD_AFTER_MS = 5 * 60_000;

export type ScriptUpdateState = {
  pendingKey: string | null;
  /** False while a package update is pending, which brings a script of its own. */
  enabled: boolean;
  /** A reload would disturb nobody. */
  safeToReload: boolean;
  refreshRequested: boolean;
  reloadFailed: boolean;
};

/** Downloads script updates unasked, and applies one on "Refresh" or after a quiet minute when nobody is working. */
export function createScriptUpdates(service: ScriptUpdateService) {
  const store = createStore<ScriptUpdateState>({
    pendingKey: null,
    enabled: true,
    safeToReload: false,
    refreshRequested: false,
    reloadFailed: false,
  });
  const reminder = createUpdateReminder();
  const reloadTimer = createTimer();
  let isChecking = false;
  let isReloading = false;
  let checkedAt = 0;
  // Holds back only unasked reloads after a failure; a new pending key clears it.
  let retryNotBefore = 0;
  let lastActivity = Date.now();

  const isBusy = () => isChecking || isReloading || service.isBusy();

  // Leaves a running timer alone. With a timer set for second 60 and a touch at 50, the timer
  // fires, finds the due time at 110 and is set again for the remaining 50 seconds.
  function markInteraction(): false {
    lastActivity = Date.now();
    return false;
  }

  async function checkAndFetch(isStillWanted: () => boolean): Promise<boolean> {
    isChecking = true;
    try {
      const isAvailable = await service.check();
      // Asked again because the app may have left the front, or a package update turned up, during
      // the check. The answer stays true even if the fetch is skipped.
      if (isAvailable && isStillWanted()) await service.fetch();
      return isAvailable;
    } finally {
      isChecking = false;
    }
  }

  async function checkPeriodically(signal: AbortSignal) {
    const isWanted = () => !signal.aborted && store.get().enabled && isAppActive();
    if (!isWanted() || isBusy() || store.get().pendingKey || Date.now() - checkedAt < CHECK_EVERY_MS) return;
    // Noted before the check, so that a failed one also waits its five minutes.
    checkedAt = Date.now();
    await checkAndFetch(isWanted).catch((error: unknown) => {
      if (!signal.aborted) console.warn('[POS updates] Download deferred', error);
    });
  }

  async function checkNow(): Promise<UpdateCheckResult> {
    if (!service.isEnabled) return 'unavailable';
    // An update that is already pending is offered again without asking the service.
    if (!store.get().pendingKey) {
      if (isBusy()) return 'busy';
      if (!(await checkAndFetch(() => true))) return 'current';
    }
    reminder.show();
    return 'available';
  }

  /** When the app may reload as things stand, or null when it may not. */
  function reloadDueAt(): number | null {
    const { pendingKey, enabled, safeToReload, refreshRequested } = store.get();
    // These hold back a requested reload too. The request stays in the store, and goes ahead when
    // the app is in front again or the keyboard has closed.
    if (!pendingKey || !enabled || isReloading || !isAppActive() || softKeyboard.isVisible()) return null;
    if (refreshRequested) return 0;
    // The later time wins: a touch at 12:00 allows a reload at 12:01, but if that one fails at
    // 12:01 the next is due at 12:06.
    return safeToReload ? Math.max(retryNotBefore, lastActivity + IDLE_BEFORE_RELOAD_MS) : null;
  }

  function scheduleReload() {
    const dueAt = reloadDueAt();
    if (dueAt === null) reloadTimer.cancel();
    else reloadTimer.start(Math.max(0, dueAt - Date.now()), reloadIfDue);
  }

  async function reloadIfDue() {
    // Or a ticket would come out cut in half.
    await printersAtRest();
    // A touch since the timer was set has put it off.
    if (Date.now() < (reloadDueAt() ?? Number.POSITIVE_INFINITY)) return scheduleReload();
    // Nothing is awaited between the last look at the due time and this line, so a second run
    // cannot slip in and reload as well.
    isReloading = true;
    try {
      await service.reload();
    } catch {
      // This and the retry time are set before the store changes, because its subscribers work out
      // the next due time from them.
      isReloading = false;
      retryNotBefore = Date.now() + RETRY_RELOAD_AFTER_MS;
      // If the request were kept, the due time would be 0 and a failing reload would repeat
      // without a pause.
      patchStore(store, { refreshRequested: false, reloadFailed: true });
      scheduleReload();
    }
  }

  function followService() {
    const pendingKey = service.pendingKey();
    // An announcement with the same key must not clear a failure or bring back a dismissed notice.
    if (pendingKey === store.get().pendingKey) return;
    retryNotBefore = 0;
    patchStore(store, { pendingKey, refreshRequested: false, reloadFailed: false });
    reminder.show();
  }

  function setConditions(conditions: Pick<ScriptUpdateState, 'enabled' | 'safeToReload'>) {
    // A change in either direction starts the quiet minute again. It comes before the patch, whose
    // subscribers read the time of the last activity.
    if (conditions.safeToReload !== store.get().safeToReload) markInteraction();
    patchStore(store, conditions);
  }

  function refresh() {
    softKeyboard.dismiss();
    patchStore(store, { refreshRequested: true, reloadFailed: false });
  }

  function start(): Unsubscribe {
    if (!service.isEnabled) return () => {};
    const checks = foregroundTask(checkPeriodically, CHECK_EVERY_MS);
    const stops = [
      checks.stop,
      reloadTimer.cancel,
      reminder.start(),
      service.subscribe(followService),
      store.subscribe(scheduleReload),
      softKeyboard.subscribe(scheduleReload),
      onAppStateChange(() => {
        markInteraction();
        scheduleReload();
      }),
    ];
    // Picks up a key that was already pending before the subscription.
    followService();
    checks.start();
    return joined(stops);
  }

  return {
    state: store as ReadableStore<ScriptUpdateState>,
    reminder,
    start,
    checkNow,
    refresh,
    markInteraction,
    setConditions,
  };
}
