import * as Updates from 'expo-updates';
import type { Unsubscribe } from '@/lib/listeners';
import { whileDatabasesRest } from './database';

/** The old script goes on for a moment after a reload was promised. */
const RELOAD_MS = 10_000;

/** The platform's service for updates of the script bundle alone. */
export interface ScriptUpdateService {
  isEnabled: boolean;
  runningUpdateId: string | null;
  /** Names the downloaded update that a reload would apply; null when a reload would change nothing. */
  pendingKey(): string | null;
  /** It is checking or downloading. */
  isBusy(): boolean;
  subscribe(listener: () => void): Unsubscribe;
  /** Whether there is an update to fetch, or a rollback to the embedded bundle. */
  check(): Promise<boolean>;
  fetch(): Promise<unknown>;
  reload(): Promise<void>;
}

function pendingKey(): string | null {
  const { isUpdatePending, downloadedManifest, rollback } = Updates.latestContext;
  if (!isUpdatePending) return null;
  if (downloadedManifest) return downloadedManifest.id === Updates.updateId ? null : downloadedManifest.id;
  return rollback && !Updates.isEmbeddedLaunch
    ? `rollback:${new Date(rollback.commitTime).toISOString()}`
    : null;
}

export const scriptUpdateService: ScriptUpdateService = {
  isEnabled: Updates.isEnabled,
  runningUpdateId: Updates.updateId,
  pendingKey,
  isBusy: () => Updates.latestContext.isChecking || Updates.latestContext.isDownloading,
  subscribe(listener) {
    const subscription = Updates.addUpdatesStateChangeListener(listener);
    return () => subscription.remove();
  },
  async check() {
    const { isAvailable, isRollBackToEmbedded } = await Updates.checkForUpdateAsync();
    return isAvailable || isRollBackToEmbedded;
  },
  fetch: Updates.fetchUpdateAsync,
  // Expo leaves the old script's connections open. A transaction that ended with it would lock its file for the new one,
  // until Android ends the app.
  reload: () =>
    whileDatabasesRest(async () => {
      await Updates.reloadAsync();
      await new Promise<void>((reloaded) => setTimeout(reloaded, RELOAD_MS));
    }),
};
