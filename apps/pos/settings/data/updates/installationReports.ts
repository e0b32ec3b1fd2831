/*
 * Reports the version of the production package, and the releases prepared on the device, to the
 * web API. A report stores a new download, registers if no registration is stored, sends the
 * version, then the downloads one by one, and clears the stored list last. Registration and
 * downloads are kept in storage, while the note of what was last reported lives in memory.
 */
import { callWebApi } from '@/backend/webApi';
import { parseJson } from '@/lib/json';
import { object, objects } from '@/lib/looseValues';
import { withRerun } from '@/lib/singleFlight';
import { keyValue } from '@/platform/keyValue';
import { secureStore } from '@/platform/secureStore';
import { readStored } from '@/session/data/storedValues';
import type { ReleaseManifest } from '../../model/releaseManifest';
import { type ApkUpdaterStatus, preparedReleaseOf } from './apkUpdater';

const PRODUCTION_PACKAGE = 'com.korvel';
const REGISTRATION_KEY = 'korvel.installation-reporting.v1';
const DOWNLOADS_KEY = `${REGISTRATION_KEY}.downloads`;
const REPEAT_AFTER_MS = 15 * 60_000;
const REQUEST_LIMIT_MS = 10_000;
const FAILED = 'The installation could not be reported.';

/**
 * One slot, overwritten by each accepted status and read when a run begins, so of several that
 * arrive in the meantime only the last is reported.
 */
let latest: { status: ApkUpdaterStatus; signal: AbortSignal } | null = null;
/**
 * Set only at the end of a complete report, so after a failure the next status is not taken for a
 * repeat.
 */
let reported = { versionCode: 0, sha256: '', at: 0 };

const send = (body: object, signal: AbortSignal) =>
  callWebApi('/api/pos/installations', {
    body,
    signal,
    limitMs: REQUEST_LIMIT_MS,
    signedOut: FAILED,
    failed: FAILED,
  });

/** Stored before anything is sent, so that a download is reported even if it is installed first. */
async function unreportedDownloads(release: ReleaseManifest | null) {
  const downloads = objects(parseJson(await keyValue.getItem(DOWNLOADS_KEY)));
  // The hash identifies a release, so one that stays prepared over many statuses is listed once.
  // Without a release, downloads left from earlier are still returned.
  if (!release || downloads.some(({ sha256 }) => sha256 === release.sha256)) return downloads;
  downloads.push({ versionCode: release.versionCode, sha256: release.sha256 });
  await keyValue.setItem(DOWNLOADS_KEY, JSON.stringify(downloads));
  return downloads;
}

async function registration(signal: AbortSignal) {
  const stored = await readStored(secureStore, REGISTRATION_KEY, object);
  // An empty record counts as no registration.
  if (stored && Object.keys(stored).length > 0) return stored;
  const record = object(await send({ action: 'register' }, signal));
  await secureStore.setItem(REGISTRATION_KEY, JSON.stringify(record));
  return record;
}

async function report(status: ApkUpdaterStatus, signal: AbortSignal) {
  const { packageName, versionCode, versionName } = status;
  const release = preparedReleaseOf(status);
  const sha256 = release?.sha256 ?? '';
  // Version 47 reported again within fifteen minutes is skipped, but 47 with a newly prepared
  // release differs in its hash and is sent at once.
  const isKnown = versionCode === reported.versionCode && sha256 === reported.sha256;
  if (isKnown && Date.now() - reported.at < REPEAT_AFTER_MS) return;

  const downloads = await unreportedDownloads(release);
  const version = { ...(await registration(signal)), packageName, versionCode, versionName };
  await send(version, signal);
  for (const download of downloads) await send({ ...version, download }, signal);
  // A send that rejects leaves the whole list in place, so downloads that had already gone through
  // are sent again next time.
  await keyValue.removeItem(DOWNLOADS_KEY);
  reported = { versionCode, sha256, at: Date.now() };
}

const reportLatest = withRerun(async () => {
  // Failures are silent: the next status tries again.
  if (latest) await report(latest.status, latest.signal).catch(() => undefined);
});

/** Tells the web API which version this installation runs, and which it has downloaded. Never fails. */
export async function reportInstallation(status: ApkUpdaterStatus, signal: AbortSignal): Promise<void> {
  if (signal.aborted || status.packageName !== PRODUCTION_PACKAGE) return;
  latest = { status, signal };
  await reportLatest();
}
