/*
 * Collects a reason for a reprint and asks for confirmation before calling the `reprint` function
 * it was given. The first button only opens the dialog; nothing prints until the dialog's own
 * button runs `confirm`.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button, Input } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { MAX_REASON_LENGTH } from '../../data/jobs/jobActions';
import { PageButton } from '../controls/buttons';
import { useOperations } from '../controls/operations';
import { PrintingModal, PrintingModalPanel } from '../controls/PrintingModalPanel';

/** Asks why, and then once more whether, a second ticket should print. */
export function ReprintForm({ reprint }: { reprint(reason: string): Promise<void> }) {
  // The shared operation runner, so the reprint is handled like the other work started on the
  // printing page.
  const { run } = useOperations();
  // Must contain more than whitespace before the dialog can be opened. Trimming serves that check
  // alone: `reprint` gets the text as typed.
  const [reason, setReason] = useState('');
  const [isConfirming, setConfirming] = useState(false);
  // Closes the dialog but leaves the typed reason, so cancelling does not force staff to write it
  // again.
  const dismiss = () => setConfirming(false);

  // The dialog closes before the work starts, which takes its button away while the reprint is
  // under way. The promise is deliberately not awaited here.
  function confirm() {
    dismiss();
    void run(() => reprint(reason));
  }

  return (
    <View style={styles.spaced}>
      <Input
        label="Reprint reason"
        placeholder="Why is another copy needed?"
        maxLength={MAX_REASON_LENGTH}
        value={reason}
        onChangeText={setReason}
      />
      <View style={[layout.row, styles.answers]}>
        <PageButton
          label="Print labelled copy"
          disabled={!reason.trim()}
          action={() => setConfirming(true)}
        />
      </View>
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
  answers: { justifyContent: 'flex-end' },
});
