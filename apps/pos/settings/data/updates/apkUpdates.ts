import { getSupabaseClient } from '@/backend/client';
import { foregroundTask } from '@/backend/foregroundTask';
import type { Unsubscribe } from '@/lib/listeners';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { createTimer } from '@/lib/timer';
import { isAppActive } from '@/platform/appState';
import type { UpdateCheckResult } from '../../model/releaseManifest';
import { type ApkUpdateState, acceptStatus, installOnRequest } from './apkInstall';
import { type ApkUpdaterModule, fetchNewerRelease } from './apkUpdater';
import { reportInstallation } from './installationReports';
import { createUpdateReminder } from './updateReminder';

const CHECK_EVERY_MS = 15 * 60_000;

type Running = { updater: ApkUpdaterModule; signal: AbortSignal };

/** Looks for a newer Android package and downloads it unasked. It is installed only when staff press "Refresh". */
export function createApkUpdates(updater: ApkUpdaterModule | null) {
  const store = createStore<ApkUpdateState>({
    release: null,
    phase: 'idle',
    error: '',
    refreshRequested: false,
    confirmationSent: false,
    busy: false,
  });
  const reminder = createUpdateReminder();
  let running: Running | null = null;
  let manifestFetchedAt = 0;

  async function readStatus({ updater, signal }: Running) {
    const status = await updater.status();
    if (signal.aborted) return null;
    acceptStatus(store, status);
    void reportInstallation(status, signal);
    return status;
  }

  async function lookAndDownload(run: Running, forced: boolean): Promise<UpdateCheckResult> {
    const status = await readStatus(run);
    if (!status || !isAppActive() || status.installStatus === 'installing') return 'busy';
    if (status.installStatus === 'confirmation') return 'available';
    const prepared = store.get().release;
    const asItIs = prepared ? 'available' : 'current';
    if (!forced && Date.now() - manifestFetchedAt < CHECK_EVERY_MS) return asItIs;

    manifestFetchedAt = Date.now();
    const published = await fetchNewerRelease(status, run.signal);
    if (!published || (prepared && prepared.versionCode >= published.versionCode)) return asItIs;
    if (run.signal.aborted || !isAppActive()) return 'busy';

    patchStore(store, { phase: 'downloading' });
    await run.updater.prepare(JSON.stringify(published));
    if (!(await readStatus(run))) return 'busy';
    patchStore(store, { error: '' });
    return 'available';
  }

  async function check(run: Running, forced: boolean): Promise<UpdateCheckResult> {
    if (store.get().busy || !isAppActive()) return 'busy';
    patchStore(store, { busy: true });
    try {
      return await lookAndDownload(run, forced);
    } catch (error) {
      if (!run.signal.aborted) console.warn('[APK updates] Check/download deferred', error);
      patchStore(store, { phase: 'idle' });
      if (forced) throw error;
      return 'busy';
    } finally {
      patchStore(store, { busy: false });
    }
  }

  async function checkNow(): Promise<UpdateCheckResult> {
    const result = running ? await check(running, true) : 'unavailable';
    if (result === 'available') reminder.show();
    return result;
  }

  function start(): Unsubscribe {
    if (!updater) return () => {};
    const life = new AbortController();
    const run = { updater, signal: life.signal };
    running = run;
    const checks = foregroundTask(() => check(run, false), CHECK_EVERY_MS);
    // A sign-in lets the installation be reported. The client must not be called from inside its own listener.
    const afterSignIn = createTimer();
    const { subscription } = getSupabaseClient().auth.onAuthStateChange((_event, session) => {
      if (session) afterSignIn.start(0, checks.start);
    }).data;
    const stops = [
      reminder.start(),
      storeEffect(
        store,
        ({ release }) => [release],
        () => void reminder.show(),
      ),
      installOnRequest(updater, store),
    ];
    checks.start();

    return () => {
      running = null;
      life.abort();
      checks.stop();
      afterSignIn.cancel();
      subscription.unsubscribe();
      for (const stop of stops) stop();
    };
  }

  return {
    state: store as ReadableStore<ApkUpdateState>,
    reminder,
    start,
    checkNow,
    refresh: () => patchStore(store, { refreshRequested: true, confirmationSent: false, error: '' }),
  };
}

export const isInstalling = ({ phase }: ApkUpdateState): boolean =>
  phase === 'starting' || phase === 'installing';

export const hasUpdate = (state: ApkUpdateState): boolean =>
  state.release !== null || state.phase === 'downloading' || isInstalling(state);
