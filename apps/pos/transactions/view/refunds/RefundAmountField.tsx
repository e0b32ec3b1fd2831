/*
 * Shows the refund amount as a field that opens a modal with a keypad. The text belongs to the
 * parent: keys go up through onKey, and the new text comes back to the field and the modal alike.
 * Just the open state of the modal is kept here.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { Touchable } from '@/ui/buttons/Touchable';
import { AmountKeypad } from '@/ui/keypads/AmountKeypad';
import { layout } from '@/ui/layout';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { SmallText, Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import type { AdjustmentPayment } from '../../model/refunds/adjustments';
import { adjustmentCurrency } from '../../model/refunds/refundAmounts';
import { Field } from '../details/detailParts';

interface RefundAmountFieldProps {
  payment: AdjustmentPayment;
  /**
   * Empty while no amount is entered, which is not the same as a typed 0.
   */
  text: string;
  /**
   * Blocks the field and the keypad but not Done, so a modal that is already open can still be
   * closed.
   */
  disabled: boolean;
  /**
   * Gets the pressed key, not the new amount. The parent works out the text, and remaining is just
   * displayed here, not compared with it.
   */
  onKey(key: string): void;
}

/** The amount, and the keypad that opens over everything to change it. */
export function RefundAmountField({
  payment: { currency, remaining },
  text,
  disabled,
  onKey,
}: RefundAmountFieldProps) {
  const styles = useStyles();
  const [editing, setEditing] = useState(false);
  // Serves both Done and the modal's own closing. The keys have already reached the parent by
  // then, so closing either way keeps the amount and cancels nothing.
  const close = () => setEditing(false);
  const title = `Refund amount (${currency})`;
  // For display and the spoken label. The colour still goes by text: an empty one shows 0 in the
  // secondary colour, a typed 0 shows in the primary one unless the field is disabled.
  const shown = text || '0';
  return (
    <View>
      <Field label={title} fullWidth>
        <Touchable
          aria-label={`Refund amount ${shown} ${currency}`}
          disabled={disabled}
          onPress={() => setEditing(true)}
          style={styles.field}
        >
          <Text size={16} weight="medium" color={disabled || !text ? 'secondaryText' : 'primaryText'}>
            {shown}
          </Text>
        </Touchable>
      </Field>
      <PosModal visible={editing} onClose={close}>
        <PosModalPanel style={styles.editor}>
          <View style={[layout.centered, styles.figure]}>
            <Text role="heading" size={18} weight="semibold">
              {title}
            </Text>
            <Text aria-live="polite" size={56} weight="medium" numberOfLines={1}>
              {shown}
            </Text>
            <SmallText>{`Available to refund ${adjustmentCurrency(remaining, currency)}`}</SmallText>
            <View style={styles.done}>
              <PrimaryButton label="Done" centered showArrow={false} onPress={close} />
            </View>
          </View>
          <AmountKeypad disabled={disabled} onPress={onKey} style={styles.keypad} />
        </PosModalPanel>
      </PosModal>
    </View>
  );
}

/**
 * The editor is 500 wide and gives way on narrower screens, while the keypad keeps its height of
 * 324.
 */
const useStyles = themedStyles(({ colors }) => ({
  field: {
    height: 45,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: 11,
    borderWidth: 1,
    borderColor: colors.inputBorder,
    backgroundColor: colors.inputBackground,
  },
  editor: { width: 500, maxWidth: '100%' },
  figure: { gap: 8, padding: 24 },
  done: { width: 200, marginTop: 8 },
  keypad: { height: 324 },
}));
