/*
 * Shows the delivery cost with buttons that lower or raise it by a fixed step. The amount is held
 * in minor currency units in the form's state. The buttons only ask the form for a step of -1 or
 * 1, and the new fee comes back through the store. While no fee is known a loading indicator takes
 * their place, and after a failed quote the row keeps only its label.
 */
import { MinusIcon } from 'phosphor-react-native/src/icons/Minus';
import { MopedIcon } from 'phosphor-react-native/src/icons/Moped';
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import { View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { useStore } from '@/lib/useStore';
import { Touchable, type TouchableProps } from '@/ui/buttons/Touchable';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { FULLY_ROUNDED, layout } from '@/ui/layout';
import { ROW_ICON_SIZE, useFormStyles } from '@/ui/modals/formLook';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { FEE_STEP_MINOR } from '../../data/new-tab/deliveryFee';
import type { NewTabForm } from '../../data/new-tab/newTabForm';

interface CostRowProps {
  form: NewTabForm;
  currency: string;
}

/**
 * The dimming sits on an outer view, so it covers the button's background and icon alike. The hit
 * slop of 6 on each side makes the 36 point circle a 48 point target.
 */
function StepButton({ Icon, ...button }: TouchableProps & { Icon: typeof PlusIcon }) {
  const styles = useStyles();
  return (
    <View style={button.disabled && styles.dimmed}>
      <Touchable {...button} hitSlop={6} style={[layout.centered, styles.step]}>
        <Icon size={18} weight="bold" color={useTheme().colors.primaryText} />
      </Touchable>
    </View>
  );
}

function Fee({ form, currency }: CostRowProps) {
  const styles = useStyles();
  const { deliveryFee, quoteError, busyKey } = useStore(form.state);
  // Tested before the fee, because a failed quote may leave the fee null, and the indicator would
  // then run as if an answer were still coming.
  if (quoteError) return null;
  // Null means not known yet. Zero is a real fee and goes on to be shown, so a plain falsy test
  // would not do here.
  if (deliveryFee === null) return <LoadingIndicator />;
  // Only for the accessibility labels, so that a screen reader tells how much one press changes.
  const step = formatMinorCurrency(FEE_STEP_MINOR, currency);
  // Both buttons stop while the form is busy, so the fee cannot change under a request. Decrease
  // also stops at 0, which keeps the fee from being stepped below nothing.
  return (
    <View style={layout.row}>
      <StepButton
        Icon={MinusIcon}
        aria-label={`Decrease delivery cost by ${step}`}
        disabled={busyKey !== null || deliveryFee === 0}
        onPress={() => form.stepFee(-1)}
      />
      <Text size={17} weight="medium" align="center" style={styles.fee}>
        {formatMinorCurrency(deliveryFee, currency)}
      </Text>
      <StepButton
        Icon={PlusIcon}
        aria-label={`Increase delivery cost by ${step}`}
        disabled={busyKey !== null}
        onPress={() => form.stepFee(1)}
      />
    </View>
  );
}

/**
 * The group label ties the two buttons and the amount together for assistive technology.
 */
export function CostRow(props: CostRowProps) {
  const { row, divided } = useFormStyles();
  return (
    <View role="group" aria-label="Delivery cost" style={[row, divided]}>
      <MopedIcon size={ROW_ICON_SIZE} color={useTheme().colors.secondaryText} />
      <Text size={17} style={layout.fill}>
        Delivery cost
      </Text>
      <Fee {...props} />
    </View>
  );
}

/**
 * Digits of equal width and a least width of 80 keep the buttons from shifting as the amount
 * changes, for instance from 1.11 to 2.00.
 */
const useStyles = themedStyles(({ colors }) => ({
  step: { width: 36, height: 36, borderRadius: FULLY_ROUNDED, backgroundColor: colors.subtleSurface },
  dimmed: { opacity: 0.4 },
  fee: { minWidth: 80, paddingHorizontal: 8, fontVariant: ['tabular-nums'] },
}));
