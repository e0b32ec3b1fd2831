import { posBuildInfo } from '@/backend/posBuildInfo';
import { patchStore } from '@/lib/store';
import type { ApkUpdaterModule, ApkUpdaterStatus } from '@/settings/data/updates/apkUpdater';
import type { ReleaseManifest } from '@/settings/model/releaseManifest';
import { deviceFetch } from '../../network';
import { savedStore } from '../savedStore';
import { askAsSystem } from '../systemPrompt';
import { tablet } from '../tablet';

export const installedApp = savedStore<ApkUpdaterStatus>('installed-app', {
  packageName: 'com.korvel',
  versionCode: posBuildInfo.build,
  versionName: posBuildInfo.version,
  sdk: 33,
  release: '',
  installStatus: 'idle',
  canInstall: false,
});

export const doInstallsFail = savedStore('installs-fail', false);

async function sha256Of(bytes: ArrayBuffer): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes));
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('');
}

function finishInstall(accepted: boolean) {
  if (!accepted || doInstallsFail.get()) return patchStore(installedApp, { installStatus: 'failed' });
  const { versionCode, versionName }: ReleaseManifest = JSON.parse(installedApp.get().release);
  patchStore(installedApp, { versionCode, versionName, release: '', installStatus: 'idle' });
  tablet.restart();
}

export const simulatedUpdater: ApkUpdaterModule = {
  async status() {
    // By the time anybody asks, Android has read the package and wants the user's word.
    if (installedApp.get().installStatus === 'installing')
      patchStore(installedApp, { installStatus: 'confirmation' });
    return installedApp.get();
  },

  async prepare(release) {
    const { url, bytes, sha256 }: ReleaseManifest = JSON.parse(release);
    const response = await deviceFetch(url);
    if (!response.ok) throw new Error('The update could not be downloaded.');
    const file = await response.arrayBuffer();
    if (file.byteLength !== bytes || (await sha256Of(file)) !== sha256) {
      throw new Error('The downloaded update failed verification.');
    }
    patchStore(installedApp, { release, installStatus: 'idle' });
  },

  async install() {
    const { release, canInstall } = installedApp.get();
    if (!release || !canInstall) throw new Error('There is no update that this app may install.');
    patchStore(installedApp, { installStatus: 'installing' });
  },

  async confirmInstall() {
    void askAsSystem(
      { text: 'Do you want to update Korvel?', accept: 'Update', decline: 'Cancel' },
      finishInstall,
    );
  },

  async openPermission() {
    const question = { text: 'Allow Korvel to install unknown apps?', accept: 'Allow', decline: 'Back' };
    void askAsSystem(question, (canInstall) => patchStore(installedApp, { canInstall }));
  },
};
