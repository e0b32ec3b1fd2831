import { createHash, randomBytes } from 'node:crypto';
import { z } from 'zod';
import { control } from './control';

const BUCKET = 'pos-releases';
const PACKAGE_NAME = 'com.korvel';
const PACKAGE_BYTES = 256 * 1024;

const release = z.object({
  /** The address at which devices reach this backend. */
  origin: z.url(),
  versionCode: z.int().positive(),
  /** Serves other bytes than those that the manifest describes. */
  corrupt: z.boolean().optional(),
});

export const releaseControls = {
  /** The package is random bytes: enough to be downloaded and verified. */
  'publish-release': control(release, async ({ origin, versionCode, corrupt }, { storage }) => {
    const file = randomBytes(PACKAGE_BYTES);
    const path = `${PACKAGE_NAME}/${versionCode}.apk`;
    const manifest = {
      schema: 1,
      packageName: PACKAGE_NAME,
      versionName: `1.0.${versionCode}`,
      versionCode,
      minSdk: 24,
      bytes: file.length,
      sha256: createHash('sha256').update(file).digest('hex'),
      url: `${origin}/storage/v1/object/public/${BUCKET}/${path}`,
    };
    await storage.put(BUCKET, path, corrupt ? randomBytes(PACKAGE_BYTES) : file);
    await storage.put(BUCKET, `${PACKAGE_NAME}/production.json`, JSON.stringify(manifest));
    return manifest;
  }),
};
