import { View } from 'react-native';
import {
  loadTransactionPreference,
  saveTransactionPreference,
} from '@/transactions/data/transactionPreference';
import { useTransactionPreference } from '@/transactions/view/useTransactionPreference';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { showFailure } from '@/ui/notices/showNotices';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { SettingsSection } from '@/ui/settings/SettingsSection';
import { generalStyles } from './generalStyles';
import { SettingSwitch } from './SettingSwitch';

function save(enabled: boolean) {
  saveTransactionPreference(enabled).catch(() => {
    showFailure('Setting not saved', 'Please try again.');
  });
}

export function TodayTransactionsSetting() {
  const { enabled, ready, saving, error } = useTransactionPreference();
  useErrorToast(error ? 'Retry loading the transaction setting.' : null, 'Setting unavailable');

  return (
    <SettingsSection
      title="Transactions"
      description="Limit the transaction lists on this POS to the current day."
    >
      <SettingSwitch
        label="Only show today's transactions"
        value={enabled}
        onChange={save}
        disabled={!ready || saving}
      />
      {error && (
        <View style={generalStyles.action}>
          <SettingsActionButton label="Retry" onPress={loadTransactionPreference} />
        </View>
      )}
    </SettingsSection>
  );
}
