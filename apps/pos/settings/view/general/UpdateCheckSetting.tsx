import { useState } from 'react';
import { View } from 'react-native';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { SettingsSection } from '@/ui/settings/SettingsSection';
import { checkForUpdates } from '../../data/updates/appUpdates';
import { generalStyles } from './generalStyles';

export function UpdateCheckSetting() {
  const [busy, setBusy] = useState(false);

  async function check() {
    setBusy(true);
    await checkForUpdates();
    setBusy(false);
  }

  return (
    <SettingsSection title="Look for updates" description="Check for the latest version of Korvel.">
      <View style={generalStyles.action}>
        <SettingsActionButton label="Check for updates" busy={busy} onPress={check} />
      </View>
    </SettingsSection>
  );
}
