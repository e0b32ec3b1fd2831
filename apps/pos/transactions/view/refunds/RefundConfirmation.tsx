/*
 * Asks the user to confirm a refund of an amount that arrives already formatted, and becomes a
 * retry prompt once the form state holds a pending request. It keeps no state of its own: `busy`
 * and `pending` decide the wording, the buttons and whether they can be pressed, and both presses
 * go straight back to the caller.
 */
import { View } from 'react-native';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import type { RefundFormState } from '../../data/refunds/refundForm';

interface RefundConfirmationProps {
  amount: string;
  state: RefundFormState;
  onCancel(): void;
  onConfirm(): void;
}

export function RefundConfirmation({ amount, state, onCancel, onConfirm }: RefundConfirmationProps) {
  const styles = useStyles();
  const { busy, pending } = state;
  // The busy label wins over both of these. While a request is pending, Cancel is not drawn at
  // all, so the box offers nothing but sending it again.
  const action = pending ? 'Retry refund' : 'Confirm refund';
  return (
    <View style={styles.box}>
      <Text size={14} weight="medium">{`Refund ${amount} to the original payment method?`}</Text>
      <View style={[layout.row, styles.actions]}>
        {!pending && (
          <Touchable disabled={busy} onPress={onCancel} style={styles.cancel}>
            <Text size={14} weight="medium" color="textLink">
              Cancel
            </Text>
          </Touchable>
        )}
        <View style={layout.fill}>
          <PrimaryButton label={busy ? 'Requesting refund…' : action} disabled={busy} onPress={onConfirm} />
        </View>
      </View>
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  box: { gap: 12, padding: 14, borderRadius: 12, backgroundColor: colors.subtleSurface },
  actions: { gap: 12 },
  cancel: { padding: 12 },
}));
