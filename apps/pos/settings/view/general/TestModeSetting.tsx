import { useCallback, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { loadTestMode, saveTestMode } from '@/backend/testModeStore';
import { errorMessage } from '@/lib/errors';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { ErrorText } from '@/ui/notices/ErrorText';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import { SettingsSection } from '@/ui/settings/SettingsSection';
import { useBusyAction } from '@/ui/useBusyAction';
import { SettingSwitch } from './SettingSwitch';

const ENABLED = { title: 'Test mode enabled', message: 'New orders use test mode' };
const DISABLED = { title: 'Test mode disabled', message: 'New orders use live mode' };

export function TestModeSetting({ restaurantId }: { restaurantId: string }) {
  const [enabled, setEnabled] = useState<boolean | null>(null);
  const [loadError, setLoadError] = useState('');
  const { busy, run } = useBusyAction();

  const load = useCallback(() => {
    setLoadError('');
    loadTestMode(restaurantId).then(setEnabled, (error: unknown) =>
      setLoadError(errorMessage(error, 'Please try again')),
    );
  }, [restaurantId]);
  useEffect(load, [load]);

  const save = (value: boolean) =>
    run(
      async () => {
        await saveTestMode(restaurantId, value);
        setEnabled(value);
        showNotices([{ kind: 'success', ...(value ? ENABLED : DISABLED) }]);
      },
      (error) => showFailure('Test mode not saved', error, 'Please try again'),
    );

  return (
    <SettingsSection
      title="Test mode"
      description="Mark new orders and transactions on this POS as test data."
    >
      <SettingSwitch
        label="Enable test mode"
        value={enabled ?? false}
        onChange={save}
        disabled={enabled === null || busy}
        loadingLabel={enabled === null && !loadError ? 'Loading test mode' : undefined}
      />
      {loadError !== '' && (
        <>
          <ErrorText size={15} message={loadError} />
          <View style={styles.retry}>
            <SettingsActionButton variant="text" label="Retry" onPress={load} />
          </View>
        </>
      )}
    </SettingsSection>
  );
}

const styles = StyleSheet.create({ retry: { alignSelf: 'flex-start' } });
