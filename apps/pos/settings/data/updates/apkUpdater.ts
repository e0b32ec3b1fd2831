import { backendUrl } from '@/backend/settings';
import { withDeadline } from '@/lib/withDeadline';
import { optionalNativeModule } from '@/platform/nativeModules';
import { deviceFetch } from '@/platform/network';
import { isHttps, parseRelease, type ReleaseManifest, releaseBucketUrl } from '../../model/releaseManifest';

const MANIFEST_LIMIT_MS = 15_000;

export type ApkUpdaterStatus = {
  packageName: string;
  versionCode: number;
  versionName: string;
  sdk: number;
  /** The manifest, as JSON, of the package that is downloaded and verified; empty when there is none. */
  release: string;
  /** "installing", "confirmation" or "failed"; anything else means that nothing is under way. */
  installStatus: string;
  canInstall: boolean;
};

export interface ApkUpdaterModule {
  status(): Promise<ApkUpdaterStatus>;
  /** Downloads the package and checks its size and digest. One that fails is never offered. */
  prepare(manifestJson: string): Promise<void>;
  install(): Promise<void>;
  confirmInstall(): Promise<void>;
  openPermission(): Promise<void>;
}

export const apkUpdater = optionalNativeModule<ApkUpdaterModule>('KorvelUpdater');

/** One that cannot be read counts as none, so that the next check downloads over it. */
export function preparedReleaseOf({ release }: ApkUpdaterStatus): ReleaseManifest | null {
  try {
    return release ? parseRelease(JSON.parse(release), backendUrl()) : null;
  } catch {
    return null;
  }
}

/** The published release, if it is one that this device can update to. */
export async function fetchNewerRelease(
  installed: ApkUpdaterStatus,
  signal: AbortSignal,
): Promise<ReleaseManifest | null> {
  if (!isHttps(backendUrl())) throw new Error('App releases are not configured.');
  const url = `${releaseBucketUrl(backendUrl())}${encodeURIComponent(installed.packageName)}/production.json?t=${Date.now()}`;
  const unanswered = () => new Error('Could not check app releases.');

  const release = await withDeadline(
    async (own) => {
      const response = await deviceFetch(url, { signal: own });
      if (response.status === 404) return null;
      if (!response.ok) throw unanswered();
      return parseRelease(await response.json(), backendUrl());
    },
    { limitMs: MANIFEST_LIMIT_MS, signal, timedOut: unanswered, cancelled: unanswered },
  );
  const isForThisDevice = release?.packageName === installed.packageName && release.minSdk <= installed.sdk;
  return isForThisDevice && release.versionCode > installed.versionCode ? release : null;
}
