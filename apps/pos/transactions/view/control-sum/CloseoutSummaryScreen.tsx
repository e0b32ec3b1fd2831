import { StyleSheet, View } from 'react-native';
import { completeCloseoutReport } from '@/app/session/data/controlSums';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { showFailure } from '@/ui/notices/showNotices';
import { Text } from '@/ui/Text';
import { useBusyAction } from '@/ui/useBusyAction';

export function CloseoutSummaryScreen() {
  const { busy, run } = useBusyAction();
  const finish = () =>
    run(completeCloseoutReport, (error) => showFailure('Could not finish the closeout', error));
  return (
    <View style={styles.screen}>
      <Text role="heading" size={20} weight="medium">
        Closing count saved
      </Text>
      <View style={styles.button}>
        <PrimaryButton label="Done" disabled={busy} onPress={finish} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 24 },
  button: { width: 200 },
});
