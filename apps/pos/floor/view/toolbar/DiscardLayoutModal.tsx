import { ActivityIndicator, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';

interface DiscardLayoutModalProps {
  busy: boolean;
  error: string;
  onConfirm(): void;
  onClose(): void;
}

export function DiscardLayoutModal({ busy, error, onConfirm, onClose }: DiscardLayoutModalProps) {
  const styles = useStyles();
  const { colors } = useTheme();
  useErrorToast(error);
  return (
    <PosModal visible onClose={() => busy || onClose()}>
      <PosModalPanel style={styles.panel}>
        <View style={styles.heading}>
          <Text role="heading" size={17} weight="medium" align="center">
            Discard unsaved changes
          </Text>
          <Text size={14} color="secondaryText" align="center">
            Exiting the editor will discard any unsaved changes
          </Text>
        </View>
        <Touchable
          aria-label="Continue"
          disabled={busy}
          onPress={onConfirm}
          style={[layout.centered, styles.option]}
        >
          {busy ? <ActivityIndicator color={colors.loadingIndicator} /> : <Text size={17}>Continue</Text>}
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
