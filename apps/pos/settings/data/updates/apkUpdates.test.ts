import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { testDevice } from '@/platform/testing/testDevice';
import { releaseBucketUrl } from '../../model/releaseManifest';
import type { ApkUpdaterStatus } from './apkUpdater';

const BACKEND = 'https://backend.test';
const RELEASE = {
  schema: 1,
  packageName: 'com.korvel.test',
  versionCode: 48,
  versionName: '1.0.48',
  minSdk: 24,
  bytes: 1_000,
  sha256: 'a'.repeat(64),
  url: `${releaseBucketUrl(BACKEND)}com.korvel.test/48.apk`,
};

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function startUpdates(release = '') {
  const device = testDevice(BACKEND);
  device.fetch = async () => Response.json(RELEASE);
  const status: ApkUpdaterStatus = {
    ...RELEASE,
    versionCode: 47,
    sdk: 33,
    release,
    installStatus: 'idle',
    canInstall: true,
  };
  const updater = {
    status: async () => ({ ...status }),
    prepare: async (prepared: string) => void Object.assign(status, { release: prepared }),
    install: async () => void Object.assign(status, { installStatus: 'confirmation' }),
    confirmInstall: vi.fn(async () => {}),
    openPermission: async () => {},
  };
  const app = await device.start(() => import('./apkUpdates'));
  const updates = app.createApkUpdates(updater);
  onTestFinished(updates.start());
  await pass(100);
  return { ...app, device, status, updater, updates };
}

it.each(['{"versionCode":', '{"versionCode":48}'])(
  'downloads again over the stored release %s',
  async (stored) => {
    const { updates } = await startUpdates(stored);
    expect(updates.state.get().release).toEqual(RELEASE);
  },
);

it('gives up a check that is not answered in 15 seconds, and can check again', async () => {
  const { device, updates } = await startUpdates();
  device.holdNextAnswer('');
  const silent = expect(updates.checkNow()).rejects.toThrow('Could not check app releases.');
  await pass(15_001);
  await silent;
  expect(await updates.checkNow()).toBe('available');
});

it('asks for the confirmation of an installation once, also when the installer wavers', async () => {
  const { device, status, updater, updates } = await startUpdates();
  updates.refresh();
  await pass(5_000);
  expect(updater.confirmInstall).toHaveBeenCalledOnce();

  status.installStatus = 'installing';
  device.setAppState('background');
  device.setAppState('active');
  await pass(100);
  status.installStatus = 'confirmation';
  await pass(5_000);
  expect(updater.confirmInstall).toHaveBeenCalledOnce();
});
