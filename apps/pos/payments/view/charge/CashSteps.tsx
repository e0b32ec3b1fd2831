import { CoinsIcon } from 'phosphor-react-native/src/icons/Coins';
import { useWindowDimensions, View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { Touchable } from '@/ui/buttons/Touchable';
import { FULLY_ROUNDED, layout } from '@/ui/layout';
import { ErrorText } from '@/ui/notices/ErrorText';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { useShortWindow } from '@/ui/useShortWindow';
import { KeypadFooter } from './KeypadFooter';
import { StepHeader } from './StepHeader';
import type { Charge } from './useCharge';

const GAP = 16;
const SIDE_PADDING = 48;
const FIGURE_SIZE = 52;
/** On a small tablet, where an error takes the room. */
const FIGURE_SIZE_BY_ERROR = 32;
const DIGIT_WIDTH_EM = 0.6;

/** Shown, or staff who are about to hand the change out press it as if to say so. */
const KEEP_CHANGE = 'Use the full change as the tip';

interface StepProps {
  charge: Charge;
  totalAmountMinor: number;
  currency: string;
}

const changeOf = ({ charge, totalAmountMinor }: StepProps) =>
  Math.max(0, charge.cash.amountMinor - totalAmountMinor);

/** One size for the three figures, at which the longest is still whole. */
function useFigureSize(amounts: string[], error: string): number {
  const isTight = useShortWindow() && error !== '';
  const { width } = useWindowDimensions();
  const columnWidth = (width - 2 * SIDE_PADDING) / amounts.length - GAP;
  const longest = Math.max(...amounts.map((amount) => amount.length));
  const largest = isTight ? FIGURE_SIZE_BY_ERROR : FIGURE_SIZE;
  return Math.min(largest, Math.floor(columnWidth / (longest * DIGIT_WIDTH_EM)));
}

interface FigureProps {
  label: string;
  amount: string;
  size: number;
  faint?: boolean;
}

function Figure({ label, amount, size, faint = false }: FigureProps) {
  const styles = useStyles();
  return (
    <View role="group" aria-label={label} style={styles.figure}>
      <Text size={17} color="secondaryText">
        {label}
      </Text>
      <Text
        size={size}
        weight="medium"
        color={faint ? 'secondaryText' : 'primaryText'}
        numberOfLines={1}
        allowFontScaling={false}
      >
        {amount}
      </Text>
    </View>
  );
}

export function CashAmountStep(step: StepProps) {
  const styles = useStyles();
  const { charge, totalAmountMinor, currency } = step;
  const receivedMinor = charge.cash.amountMinor;
  const total = formatMinorCurrency(totalAmountMinor, currency);
  const received = formatMinorCurrency(receivedMinor, currency);
  const change = formatMinorCurrency(changeOf(step), currency);
  const size = useFigureSize([total, received, change], charge.error);
  return (
    <>
      <StepHeader title="Create cash charge" onBack={charge.back} />
      <View style={[layout.fill, layout.row, styles.body]}>
        <Figure label="Charge total" amount={total} size={size} />
        <Figure label="Cash received" amount={received} size={size} faint={receivedMinor === 0} />
        <Figure label="Change to customer" amount={change} size={size} />
      </View>
      <ErrorText message={charge.error} style={[styles.error, styles.underFigures]} />
      <KeypadFooter
        actionLabel="Collect"
        disabled={receivedMinor < totalAmountMinor}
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
  const isShort = useShortWindow();
  const changeMinor = changeOf(step);
  const changeLabel = `Change: ${formatMinorCurrency(changeMinor, currency)}`;

  function keepChange() {
    tip.setAmountMinor(changeMinor);
    charge.clearError();
  }

  return (
    <>
      <StepHeader title="Enter tip received" onBack={charge.back} />
      <View style={[layout.fill, layout.centered, styles.body, isShort && styles.close]}>
        <Text
          size={isShort ? FIGURE_SIZE : 72}
          weight="medium"
          color={tip.amountMinor === 0 ? 'secondaryText' : 'primaryText'}
        >
          {formatMinorCurrency(tip.amountMinor, currency)}
        </Text>
        {changeMinor > 0 && (
          <Touchable
            aria-label={changeLabel}
            accessibilityHint={KEEP_CHANGE}
            disabled={busy}
            onPress={keepChange}
            style={[layout.row, styles.change]}
          >
            <CoinsIcon size={20} color={colors.iconColor} />
            <View>
              <Text size={17} weight="medium">
                {changeLabel}
              </Text>
              <Text size={13} color="secondaryText">
                {KEEP_CHANGE}
              </Text>
            </View>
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
  body: { gap: GAP, paddingHorizontal: SIDE_PADDING },
  close: { gap: 4 },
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
  underFigures: { marginBottom: GAP },
}));
