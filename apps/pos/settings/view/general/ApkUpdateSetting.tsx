/*
 * Reads from the package updater whether the app may install packages, and offers a button to the
 * permission while it may not.
 */
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { onAppStateChange } from '@/platform/appState';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { showFailure } from '@/ui/notices/showNotices';
import { SettingsSection } from '@/ui/settings/SettingsSection';
import { apkUpdater } from '../../data/updates/apkUpdater';
import { generalStyles } from './generalStyles';

function openPermission() {
  // Without an updater the whole chain is skipped, catch included, and a press does nothing.
  apkUpdater?.openPermission().catch(() => {
    showFailure('Update permissions', 'Ask your reseller to enable updates.');
  });
}

/** Shown only while Android does not let the app install packages. */
export function ApkUpdateSetting() {
  // Starts as false, so the section stays hidden until a status says otherwise. A failed read
  // keeps the last answer.
  const [lacksPermission, setLacksPermission] = useState(false);
  useEffect(() => {
    const read = () =>
      apkUpdater?.status().then(
        ({ canInstall }) => setLacksPermission(!canInstall),
        () => undefined,
      );
    void read();
    // The permission can change while the app is in the background, so it is read again on each
    // return.
    return onAppStateChange((active) => active && read());
  }, []);

  if (!lacksPermission) return null;
  return (
    <SettingsSection title="App updates" description="Allow Korvel to install new versions on this device.">
      <View style={generalStyles.action}>
        <SettingsActionButton label="Update permissions" onPress={openPermission} />
      </View>
    </SettingsSection>
  );
}
