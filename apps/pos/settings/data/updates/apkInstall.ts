import { foregroundTask } from '@/backend/foregroundTask';
import { errorMessage } from '@/lib/errors';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { patchStore, type Store } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { onAppStateChange } from '@/platform/appState';
import type { ReleaseManifest } from '../../model/releaseManifest';
import { type ApkUpdaterModule, type ApkUpdaterStatus, preparedReleaseOf } from './apkUpdater';

const ATTEMPT_PAUSE_MS = 1_000;
const WATCH_PAUSE_MS = 2_000;

/** "idle", "downloading", "starting", "ready", or the installer's own status. */
type ApkUpdatePhase = string;

export type ApkUpdateState = {
  /** Downloaded, verified and ready to install. */
  release: ReleaseManifest | null;
  phase: ApkUpdatePhase;
  error: string;
  refreshRequested: boolean;
  /** One press of "Refresh" confirms at most once. */
  confirmationSent: boolean;
  /** A check or an install attempt is working with the updater; they never overlap. */
  busy: boolean;
};

export function acceptStatus(store: Store<ApkUpdateState>, status: ApkUpdaterStatus): void {
  const held = store.get().release;
  const release = preparedReleaseOf(status);
  patchStore(store, {
    release: release?.sha256 === held?.sha256 ? held : release,
    phase: status.installStatus,
    ...(status.installStatus === 'failed' && {
      refreshRequested: false,
      error: 'Android could not install the new version. You can retry Refresh.',
    }),
  });
}

function repeat(task: (signal: AbortSignal) => Promise<void>, pauseMs: number): Unsubscribe {
  const { start, stop } = foregroundTask(task, pauseMs);
  start();
  return stop;
}

/** Installs the prepared release whenever staff ask, and follows the installation to its end. */
export function installOnRequest(updater: ApkUpdaterModule, store: Store<ApkUpdateState>): Unsubscribe {
  const update = (change: Partial<ApkUpdateState>) => patchStore(store, change);
  let isAtPermissionPage = false;

  async function install() {
    const { canInstall, installStatus } = await updater.status();
    if (!canInstall) {
      isAtPermissionPage = true;
      update({ refreshRequested: false });
      await updater.openPermission();
    } else if (installStatus === 'confirmation') {
      update({ confirmationSent: true });
      await updater.confirmInstall();
    } else {
      update({ phase: 'starting' });
      await updater.install();
      update({ phase: 'installing' });
    }
  }

  async function attempt() {
    if (store.get().busy) return;
    update({ busy: true });
    try {
      await install();
    } catch (error) {
      update({ phase: 'ready', error: errorMessage(error, 'Could not install the new version.') });
    } finally {
      update({ busy: false, refreshRequested: false });
    }
  }

  async function followInstaller(signal: AbortSignal) {
    try {
      const status = await updater.status();
      if (signal.aborted) return;
      acceptStatus(store, status);
      if (status.installStatus !== 'confirmation' || store.get().confirmationSent) return;
      update({ confirmationSent: true, refreshRequested: false });
      await updater.confirmInstall();
    } catch (error) {
      console.warn('[APK updates] Installation status unavailable', error);
    }
  }

  /** Staff who have just granted the permission need not press "Refresh" again. */
  async function resumeIfPermitted(active: boolean) {
    if (!active || !isAtPermissionPage) return;
    isAtPermissionPage = false;
    const status = await updater.status().catch(() => null);
    if (status?.canInstall) update({ refreshRequested: true });
  }

  return joined([
    storeEffect(
      store,
      ({ refreshRequested, release }) => [refreshRequested, release],
      ({ refreshRequested, release }) =>
        refreshRequested && release ? repeat(attempt, ATTEMPT_PAUSE_MS) : undefined,
    ),
    storeEffect(
      store,
      ({ phase }) => [phase],
      ({ phase }) => (phase === 'installing' ? repeat(followInstaller, WATCH_PAUSE_MS) : undefined),
    ),
    onAppStateChange(resumeIfPermitted),
  ]);
}
