import { StyleSheet, View } from 'react-native';
import { simulateCallerId } from '@/delivery/data/caller-id/callerSimulation';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { showNotices } from '@/ui/notices/showNotices';
import { SettingsSection } from '@/ui/settings/SettingsSection';
import { generalStyles } from './generalStyles';

const SAMPLES = [
  { label: 'Simulate with customer', caller: '+447700900123', customer: undefined },
  { label: 'Simulate without customer', caller: '+44 7700 900456', customer: null },
  { label: 'Simulate withheld number', caller: '', customer: null },
];

export function CallerIdSimulationSetting({ restaurantId }: { restaurantId: string }) {
  function simulate({ caller, customer }: (typeof SAMPLES)[number]) {
    if (simulateCallerId(restaurantId, caller, { customer })) return;
    showNotices([{ kind: 'info', title: 'Unlock the POS', message: 'Sign in as staff to simulate a call.' }]);
  }

  return (
    <SettingsSection
      title="Caller ID simulation"
      description="Preview an incoming call without a CID Easy device. Caller options open automatically; saving there creates a tab or reservation."
    >
      <View style={[generalStyles.action, styles.samples]}>
        {SAMPLES.map((sample) => (
          <SettingsActionButton key={sample.label} label={sample.label} onPress={() => simulate(sample)} />
        ))}
      </View>
    </SettingsSection>
  );
}

const styles = StyleSheet.create({
  samples: { maxWidth: 240, gap: 12 },
});
