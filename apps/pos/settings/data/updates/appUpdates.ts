/*
 * Joins two update channels, the package and the script, into one manual check. The package is
 * asked first, and the script only when the package has nothing to offer and is not busy. The
 * joint answer is shown as a notice from OUTCOMES, except for a found update, and a check that
 * throws ends in a failure notice.
 */
import { scriptUpdateService } from '@/platform/scriptUpdateService';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import type { UpdateCheckResult } from '../../model/releaseManifest';
import { apkUpdater } from './apkUpdater';
import { createApkUpdates } from './apkUpdates';
import { createScriptUpdates } from './scriptUpdates';

export const apkUpdates = createApkUpdates(apkUpdater);
export const scriptUpdates = createScriptUpdates(scriptUpdateService);

const OUTCOMES = {
  current: { title: 'Up to date', message: 'You’re running the latest available version.' },
  busy: { title: 'Update in progress', message: 'Please check again shortly.' },
  unavailable: {
    title: 'Updates disabled',
    message: 'Over-the-air updates are disabled in this installation.',
  },
};

async function checkBoth(): Promise<UpdateCheckResult> {
  const apk = await apkUpdates.checkNow();
  if (apk === 'available' || apk === 'busy') return apk;
  const script = await scriptUpdates.checkNow();
  // The package's answer stands when scripts are unavailable: "current" and "unavailable" give
  // "current". "Updates disabled" is therefore shown only when both channels are unavailable.
  return script === 'unavailable' ? apk : script;
}

/** The manual check. An update that it finds is offered by its own notice. */
export async function checkForUpdates(): Promise<void> {
  try {
    const result = await checkBoth();
    if (result !== 'available') showNotices([{ kind: 'info', ...OUTCOMES[result] }]);
  } catch {
    showFailure('Could not check updates', 'Check your connection and try again.');
  }
}
