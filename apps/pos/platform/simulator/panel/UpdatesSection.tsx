/*
 * Renders the buttons that publish updates for the tablet to find. Script updates can be published
 * in any case; the package controls replace a hint when `hasUpdater` is set.
 */
import { useStore } from '@/lib/useStore';
import { doInstallsFail, installedApp } from '../updates/apkUpdater';
import { hasUpdater, updates } from '../updates/updateControls';
import { Action, Hint, Row, Toggle } from './parts';

/**
 * Kept as a component of its own so that `installedApp` and `doInstallsFail` are subscribed to
 * only while the package controls are shown.
 */
function PackageUpdates() {
  const { versionName } = useStore(installedApp);
  return (
    <>
      <Hint>Installed package: {versionName}</Hint>
      <Row>
        <Action label="Publish a package" run={() => updates.publishRelease()} />
        <Action label="Publish a corrupt one" run={() => updates.publishRelease({ corrupt: true })} />
        <Toggle label="Installs fail" on={useStore(doInstallsFail)} set={updates.setInstallsFail} />
      </Row>
    </>
  );
}

export function UpdatesSection() {
  return (
    <>
      <Row>
        <Action label="Publish a script update" run={updates.publishScriptUpdate} />
      </Row>
      <Hint>The tablet finds it within five minutes, or on "Check for updates" in its settings.</Hint>
      {hasUpdater ? (
        <PackageUpdates />
      ) : (
        <Hint>Package updates need the backend behind an HTTPS address.</Hint>
      )}
    </>
  );
}
