import { CoinsIcon } from 'phosphor-react-native/src/icons/Coins';
import { View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { Touchable } from '@/ui/buttons/Touchable';
import { FULLY_ROUNDED, layout } from '@/ui/layout';
import { ErrorText } from '@/ui/notices/ErrorText';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { KeypadFooter } from './KeypadFooter';
import { StepHeader } from './StepHeader';
import type { Charge } from './useCharge';

interface StepProps {
  charge: Charge;
  totalAmountMinor: number;
  currency: string;
}

const changeOf = ({ charge, totalAmountMinor }: StepProps) =>
  Math.max(0, charge.cash.amountMinor - totalAmountMinor);

function Figure({ label, amount, faint = false }: { label: string; amount: string; faint?: boolean }) {
  const styles = useStyles();
  return (
    <View role="group" aria-label={label} style={styles.figure}>
      <Text size={17} color="secondaryText">
        {label}
      </Text>
      <Text
        size={52}
        weight="medium"
        color={faint ? 'secondaryText' : 'primaryText'}
        numberOfLines={1}
        adjustsFontSizeToFit
      >
        {amount}
      </Text>
    </View>
  );
}

export function CashAmountStep(step: StepProps) {
  const styles = useStyles();
  const { charge, totalAmountMinor, currency } = step;
  const received = charge.cash.amountMinor;
  return (
    <>
      <StepHeader title="Create cash charge" onBack={charge.back} />
      <View style={[layout.fill, layout.row, styles.body]}>
        <Figure label="Charge total" amount={formatMinorCurrency(totalAmountMinor, currency)} />
        <Figure
          label="Cash received"
          amount={formatMinorCurrency(received, currency)}
          faint={received === 0}
        />
        <Figure label="Change to customer" amount={formatMinorCurrency(changeOf(step), currency)} />
      </View>
      <KeypadFooter
        actionLabel="Collect"
        disabled={received < totalAmountMinor}
        onAction={charge.collectCash}
        onKey={charge.cash.pressKey}
      />
    </>
  );
}

export function TipStep(step: StepProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const { charge, currency } = step;
  const { tip, cash, busy } = charge;
  const changeMinor = changeOf(step);
  const changeLabel = `Change: ${formatMinorCurrency(changeMinor, currency)}`;

  function keepChange() {
    tip.setAmountMinor(changeMinor);
    charge.clearError();
  }

  return (
    <>
      <StepHeader title="Enter tip received" onBack={charge.back} />
      <View style={[layout.fill, layout.centered, styles.body]}>
        <Text size={72} weight="medium" color={tip.amountMinor === 0 ? 'secondaryText' : 'primaryText'}>
          {formatMinorCurrency(tip.amountMinor, currency)}
        </Text>
        {changeMinor > 0 && (
          <Touchable
            aria-label={changeLabel}
            accessibilityHint="Use the full change as the tip"
            disabled={busy}
            onPress={keepChange}
            style={[layout.row, styles.change]}
          >
            <CoinsIcon size={20} color={colors.iconColor} />
            <Text size={17} weight="medium">
              {changeLabel}
            </Text>
          </Touchable>
        )}
        <ErrorText message={charge.error} style={styles.error} />
      </View>
      <KeypadFooter
        actionLabel="Done"
        busy={busy}
        onAction={() => charge.payCash(cash.amountMinor, tip.amountMinor)}
        onKey={tip.pressKey}
      />
    </>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  body: { gap: 16, paddingHorizontal: 48 },
  figure: { flex: 1, alignItems: 'center', gap: 10 },
  change: {
    height: 48,
    gap: 10,
    paddingHorizontal: 20,
    borderRadius: FULLY_ROUNDED,
    borderWidth: 1,
    borderColor: colors.elevatedDivider,
    backgroundColor: colors.subtleSurface,
  },
  error: { alignSelf: 'center', maxWidth: 600 },
}));
