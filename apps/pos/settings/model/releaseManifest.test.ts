/*
 * Tests parseRelease with one sound manifest and with single changes to it, each of which must be
 * refused.
 */
import { expect, it } from 'vitest';
import { parseRelease, releaseBucketUrl } from './releaseManifest';

const BACKEND = 'https://backend.test';
const BUCKET = releaseBucketUrl(BACKEND);
const release = {
  schema: 1,
  packageName: 'com.korvel',
  versionName: '1.0.48',
  versionCode: 48,
  minSdk: 24,
  bytes: 2 ** 30,
  sha256: 'a'.repeat(64),
  url: `${BUCKET}com.korvel/48.apk`,
  notes: 'Passed on unread',
};

it('takes a sound manifest as it is, but only from an HTTPS backend', () => {
  // The very same object comes back, so the unchecked notes survive.
  expect(parseRelease(release, BACKEND)).toBe(release);
  const plain = 'http://backend.test';
  expect(() => parseRelease({ ...release, url: `${releaseBucketUrl(plain)}48.apk` }, plain)).toThrow(
    'invalid',
  );
});

// The limit of 2 ** 30 bytes passes above, and one byte more fails here. The last four addresses
// begin with the bucket's own but lead out of it by dot segments, backslashes or an escaped slash.
it.each([
  { sha256: 'A'.repeat(64) },
  { bytes: 2 ** 30 + 1 },
  { versionCode: 1.5 },
  { url: 'https://elsewhere.test/48.apk' },
  { url: `${BUCKET}../website-assets/evil.apk` },
  { url: `${BUCKET}%2e%2e/website-assets/evil.apk` },
  { url: `${BUCKET}..\\website-assets\\evil.apk` },
  { url: `${BUCKET}..%2Fwebsite-assets/evil.apk` },
])('refuses %o', (change) => {
  expect(() => parseRelease({ ...release, ...change }, BACKEND)).toThrow(
    'The app update manifest is invalid.',
  );
});
