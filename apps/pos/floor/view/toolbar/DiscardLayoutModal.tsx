/*
 * Asks for confirmation before unsaved layout changes are dropped. It holds no visibility state:
 * it is visible for as long as it is rendered, so the parent must stop rendering it to close it.
 * Both buttons only call back, and the error text is handed to a toast rather than shown in the
 * panel.
 */
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { SmallText, Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';

interface DiscardLayoutModalProps {
  /**
   * Blocks both buttons and the closing of the modal, and puts a loading indicator in place of the
   * Continue text.
   */
  busy: boolean;
  error: string;
  onConfirm(): void;
  onClose(): void;
}

export function DiscardLayoutModal({ busy, error, onConfirm, onClose }: DiscardLayoutModalProps) {
  const styles = useStyles();
  useErrorToast(error);
  // While busy a close request is swallowed, so the dialog cannot be dismissed halfway through the
  // work.
  return (
    <PosModal visible onClose={() => busy || onClose()}>
      <PosModalPanel style={styles.panel}>
        <View style={styles.heading}>
          <Text role="heading" size={17} weight="medium" align="center">
            Discard unsaved changes
          </Text>
          <SmallText align="center">Exiting the editor will discard any unsaved changes</SmallText>
        </View>
        <Touchable
          aria-label="Continue"
          disabled={busy}
          onPress={onConfirm}
          style={[layout.centered, styles.option]}
        >
          {busy ? <LoadingIndicator /> : <Text size={17}>Continue</Text>}
        </Touchable>
        <Touchable
          aria-label="Cancel"
          disabled={busy}
          onPress={onClose}
          style={[layout.centered, styles.option]}
        >
          <Text size={17} color="#FF4D00">
            Cancel
          </Text>
        </Touchable>
      </PosModalPanel>
    </PosModal>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  panel: { width: 380, maxWidth: '100%' },
  heading: { gap: 8, paddingHorizontal: 16, paddingVertical: 24 },
  option: { minHeight: 56, borderTopWidth: 1, borderTopColor: colors.elevatedDivider },
}));
