import { control } from '../outsideWorld';
import { doInstallsFail, installedApp } from './apkUpdater';
import { publishScriptUpdate } from './scriptUpdates';

/** The app takes packages only from an HTTPS backend, so elsewhere the tablet is one without the updater. */
export const hasUpdater = globalThis.location?.protocol === 'https:';

export const updates = {
  publishScriptUpdate,
  /** The next version, unless another is named. A corrupt package does not match its manifest's digest. */
  publishRelease: (release: { versionCode?: number; corrupt?: boolean } = {}) =>
    control('publish-release', {
      origin: location.origin,
      versionCode: installedApp.get().versionCode + 1,
      ...release,
    }),
  setInstallsFail: doInstallsFail.set,
};
