import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/inputs/FormControls';
import { Input } from '@/ui/inputs/Input';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { MAX_REASON_LENGTH } from '../../data/jobs/jobActions';
import { PageButton } from '../controls/buttons';
import { useOperations } from '../controls/operations';
import { PrintingModal, PrintingModalPanel } from '../controls/PrintingModalPanel';

/** Asks why, and then once more whether, a second ticket should print. */
export function ReprintForm({ reprint }: { reprint(reason: string): Promise<void> }) {
  const { run } = useOperations();
  const [reason, setReason] = useState('');
  const [isConfirming, setConfirming] = useState(false);
  const dismiss = () => setConfirming(false);

  function confirm() {
    dismiss();
    void run(() => reprint(reason));
  }

  return (
    <View style={[layout.row, styles.spaced]}>
      <Input
        aria-label="Reprint reason"
        placeholder="Why is another copy needed?"
        maxLength={MAX_REASON_LENGTH}
        value={reason}
        onChangeText={setReason}
        containerStyle={styles.reason}
      />
      <PageButton label="Print labelled copy" disabled={!reason.trim()} action={() => setConfirming(true)} />
      {isConfirming && (
        <PrintingModal onClose={dismiss}>
          <PrintingModalPanel title="Print another copy?" onClose={dismiss}>
            <Text lineHeight={22} color="secondaryText">
              The original may already have printed. This creates a new ticket marked REPRINT.
            </Text>
            <View style={[layout.row, styles.spaced, styles.answers]}>
              <Button label="Cancel" onPress={dismiss} />
              <Button primary label="Print copy" onPress={confirm} />
            </View>
          </PrintingModalPanel>
        </PrintingModal>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  spaced: { gap: 8 },
  reason: { flex: 1, height: 40 },
  answers: { justifyContent: 'flex-end' },
});
