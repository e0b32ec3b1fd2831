/*
 * Runs installation reporting against a test restaurant with its database, on a device whose
 * requests are recorded. It counts the requests, loses one answer on purpose, and reads the tables
 * at the end.
 */
import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it } from 'vitest';
import { signedInDevice } from '@/session/testing/signedInDevice';

const STATUS = {
  packageName: 'com.korvel',
  versionCode: 47,
  versionName: '1.0.47',
  sdk: 33,
  release: '',
  installStatus: 'idle',
  canInstall: true,
};
const DOWNLOADS = 'korvel.installation-reporting.v1.downloads';

it('registers once, and keeps a download until a whole report has gone through', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const device = await signedInDevice(restaurant);
  const reports = device.recordRequests('installations');
  const report = async (...statuses: (typeof STATUS)[]) => {
    const { reportInstallation } = await device.start(() => import('./installationReports'));
    for (const status of statuses) await reportInstallation(status, new AbortController().signal);
  };

  // The other package name is ignored, the first STATUS sends a registration and a version, and
  // the second repeats it within fifteen minutes: two requests.
  await report({ ...STATUS, packageName: 'com.korvel.staging' }, STATUS, STATUS);
  expect(reports).toHaveLength(2);

  device.keyValue.set(DOWNLOADS, JSON.stringify([{ versionCode: 48, sha256: 'a'.repeat(64) }]));
  // A send that rejects ends the report before the stored list is removed.
  device.loseNextAnswer('installations');
  await report(STATUS);
  expect(device.keyValue.has(DOWNLOADS)).toBe(true);
  await report({ ...STATUS, versionCode: 48 });
  expect(device.keyValue.has(DOWNLOADS)).toBe(false);

  // The join gives a row for each download of an installation, so a download recorded twice would
  // show up as a second row.
  const stored = await restaurant.sql(
    `select i.version_code::int as runs, d.version_code::int as downloaded
     from private.installations i join private.installation_downloads d on d.installation_id = i.id
     where account_id = $1`,
    [restaurant.ownerId],
  );
  expect(stored).toEqual([{ runs: 48, downloaded: 48 }]);
});
