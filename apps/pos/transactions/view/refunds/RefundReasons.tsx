/*
 * Offers the refund reasons as a group of radio rows. The choice belongs to the caller: a press
 * just reports the row's value, and the mark moves when a new `chosen` comes back in.
 */
import { CheckIcon } from 'phosphor-react-native/src/icons/Check';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { REFUND_REASONS, type RefundReason } from '../../model/refunds/adjustments';
import { Field } from '../details/detailParts';

interface RefundReasonsProps {
  chosen: RefundReason;
  /**
   * Applies to the group as a whole: it dims the list and blocks each row, while the chosen one
   * stays marked.
   */
  disabled: boolean;
  onChoose(reason: RefundReason): void;
}

export function RefundReasons({ chosen, disabled, onChoose }: RefundReasonsProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  // One comparison with `chosen` sets the checked state for assistive technology, the background
  // and the tick, so what is announced matches what is drawn. Change all three together if the
  // test for a chosen row changes.
  return (
    <Field label="Reason" fullWidth>
      <View role="radiogroup" aria-label="Reason" style={disabled && styles.disabled}>
        {REFUND_REASONS.map(({ value, label }) => (
          <Touchable
            key={value}
            role="radio"
            aria-checked={value === chosen}
            disabled={disabled}
            onPress={() => onChoose(value)}
            style={[layout.row, styles.reason, value === chosen && styles.chosen]}
          >
            <Text size={14} style={layout.fill}>
              {label}
            </Text>
            {value === chosen && <CheckIcon size={16} weight="bold" color={colors.textLink} />}
          </Touchable>
        ))}
      </View>
    </Field>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  reason: { height: 44, paddingHorizontal: 14, borderRadius: 11 },
  chosen: { backgroundColor: colors.navigationSelectedBackground },
  disabled: { opacity: 0.6 },
}));
