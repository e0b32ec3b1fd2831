import { isRecord } from '@/lib/json';

/** Describes the newest Android package. Fields beyond these are handed to the updater unread. */
export type ReleaseManifest = {
  schema: 1;
  packageName: string;
  versionName: string;
  versionCode: number;
  minSdk: number;
  bytes: number;
  sha256: string;
  url: string;
};

/** "busy" also covers an automatic check that failed, and an app that is not in front. */
export type UpdateCheckResult = 'available' | 'busy' | 'current' | 'unavailable';

const MAX_PACKAGE_BYTES = 2 ** 30;

export const releaseBucketUrl = (backendUrl: string) =>
  `${backendUrl}/storage/v1/object/public/pos-releases/`;

export const isHttps = (url: string) => url.startsWith('https://');

const isCount = (value: unknown, max = Number.MAX_SAFE_INTEGER) =>
  typeof value === 'number' && Number.isInteger(value) && value >= 1 && value <= max;

/** Judged as a server would read it: dot segments lead out of a folder, and so may an escaped slash. */
function liesWithin(url: unknown, folderUrl: string): boolean {
  if (typeof url !== 'string' || !url.startsWith(folderUrl)) return false;
  const { href, pathname } = new URL(url);
  return href.startsWith(new URL(folderUrl).href) && !/%(2f|5c)/i.test(pathname);
}

export function parseRelease(value: unknown, backendUrl: string): ReleaseManifest {
  const isValid =
    isRecord(value) &&
    isHttps(backendUrl) &&
    value.schema === 1 &&
    typeof value.packageName === 'string' &&
    typeof value.versionName === 'string' &&
    isCount(value.versionCode) &&
    isCount(value.minSdk) &&
    isCount(value.bytes, MAX_PACKAGE_BYTES) &&
    typeof value.sha256 === 'string' &&
    /^[0-9a-f]{64}$/.test(value.sha256) &&
    liesWithin(value.url, releaseBucketUrl(backendUrl));
  if (!isValid) throw new Error('The app update manifest is invalid.');
  return value as ReleaseManifest;
}
