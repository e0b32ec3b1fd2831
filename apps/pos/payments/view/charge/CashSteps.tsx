/*
 * Draws the two keypad steps of a cash payment: counting in what the customer hands over, then
 * entering a tip. Neither step keeps an amount itself: minor units come in as props and are
 * formatted here, and key presses go out through callbacks to whoever holds the state. The first
 * step sets its three figures at one shared size worked out from the window. The second shows a
 * single figure and, when change is due, a shortcut that offers it as the tip.
 */
import { CoinsIcon } from 'phosphor-react-native/src/icons/Coins';
import { useWindowDimensions, View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { Touchable } from '@/ui/buttons/Touchable';
import type { AmountKey } from '@/ui/keypads/keypadKey';
import { FULLY_ROUNDED, layout } from '@/ui/layout';
import { ErrorText } from '@/ui/notices/ErrorText';
import { SmallText, Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { useShortWindow } from '@/ui/useShortWindow';
import { KeypadFooter } from './KeypadFooter';
import { StepHeader } from './StepHeader';

/**
 * The body style and useFigureSize both read this and SIDE_PADDING, so the computed column width
 * follows the layout when either changes.
 */
const GAP = 16;
const SIDE_PADDING = 48;
/**
 * Upper limit for the three cash figures, and the size of the tip on a short window.
 */
const FIGURE_SIZE = 52;
/** On a small tablet, where an error takes the room. */
const FIGURE_SIZE_BY_ERROR = 32;
/**
 * Width allowed for a character as a share of the font size: at size 50 each gets 30. Set too low,
 * a long amount outgrows its column and is cut, since Figure keeps to one line.
 */
const DIGIT_WIDTH_EM = 0.6;

/** Shown, or staff who are about to hand the change out press it as if to say so. */
const KEEP_CHANGE = 'Use the full change as the tip';

interface StepProps {
  currency: string;
  error: string;
  onKey(key: AmountKey): void;
  onBack(): void;
}

interface CashAmountStepProps extends StepProps {
  cashReceivedAmountMinor: number;
  totalAmountMinor: number;
  changeAmountMinor: number;
  onCollect(): void;
}

interface TipStepProps extends StepProps {
  tipAmountMinor: number;
  changeAmountMinor: number;
  busy: boolean;
  onKeepChange(): void;
  onDone(): void;
}

/** One size for the three figures, at which the longest is still whole. */
function useFigureSize(amounts: string[], error: string): number {
  // The hook stands first on purpose: behind `error !== '' &&` it would be skipped on some
  // renders, which breaks React's order of hooks.
  const isTight = useShortWindow() && error !== '';
  const { width } = useWindowDimensions();
  // Takes a whole gap off each column, though three columns have only two gaps between them, so
  // the result errs on the narrow side. A window 1024 wide gives (1024 - 96) / 3 - 16, about 293.
  const columnWidth = (width - 2 * SIDE_PADDING) / amounts.length - GAP;
  const longest = Math.max(...amounts.map((amount) => amount.length));
  const largest = isTight ? FIGURE_SIZE_BY_ERROR : FIGURE_SIZE;
  // In a column of 293, 9 characters would allow 54 and are held to 52, while 12 characters give
  // 293 / 7.2, rounded down to 40.
  return Math.min(largest, Math.floor(columnWidth / (longest * DIGIT_WIDTH_EM)));
}

interface FigureProps {
  label: string;
  amount: string;
  size: number;
  faint?: boolean;
}

/**
 * Font scaling is off for the amount because its size was already fitted to the column; a larger
 * system font would push it past the edge.
 */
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

/**
 * Collect stays disabled while the cash is below the total and opens as soon as the two are equal,
 * so exact cash passes with no change. The received figure is faint until something has been keyed
 * in.
 */
export function CashAmountStep({
  cashReceivedAmountMinor,
  totalAmountMinor,
  changeAmountMinor,
  currency,
  error,
  onKey,
  onCollect,
  onBack,
}: CashAmountStepProps) {
  const styles = useStyles();
  const total = formatMinorCurrency(totalAmountMinor, currency);
  const received = formatMinorCurrency(cashReceivedAmountMinor, currency);
  const change = formatMinorCurrency(changeAmountMinor, currency);
  // Measures the formatted texts, not the numbers, as the currency sign and separators take up
  // room too.
  const size = useFigureSize([total, received, change], error);
  return (
    <>
      <StepHeader title="Create cash charge" onBack={onBack} />
      <View style={[layout.fill, layout.row, styles.body]}>
        <Figure label="Charge total" amount={total} size={size} />
        <Figure label="Cash received" amount={received} size={size} faint={cashReceivedAmountMinor === 0} />
        <Figure label="Change to customer" amount={change} size={size} />
      </View>
      <ErrorText message={error} style={[styles.error, styles.underFigures]} />
      <KeypadFooter
        actionLabel="Collect"
        disabled={cashReceivedAmountMinor < totalAmountMinor}
        onAction={onCollect}
        onKey={onKey}
      />
    </>
  );
}

/**
 * Done is open at a tip of zero, so leaving no tip needs no extra step. While busy, the keypad,
 * the change shortcut and Done are all locked, which keeps the amounts as they were when the
 * payment was sent. The shortcut is drawn only when there is change to give.
 */
export function TipStep({
  tipAmountMinor,
  changeAmountMinor,
  currency,
  busy,
  error,
  onKey,
  onKeepChange,
  onDone,
  onBack,
}: TipStepProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const isShort = useShortWindow();
  // Serves as both the visible text and the accessible name of the shortcut, so the two can't
  // drift apart.
  const changeLabel = `Change: ${formatMinorCurrency(changeAmountMinor, currency)}`;
  return (
    <>
      <StepHeader title="Enter tip received" onBack={onBack} />
      <View style={[layout.fill, layout.centered, styles.body, isShort && styles.close]}>
        <Text
          size={isShort ? FIGURE_SIZE : 72}
          weight="medium"
          color={tipAmountMinor === 0 ? 'secondaryText' : 'primaryText'}
        >
          {formatMinorCurrency(tipAmountMinor, currency)}
        </Text>
        {changeAmountMinor > 0 && (
          <Touchable
            aria-label={changeLabel}
            accessibilityHint={KEEP_CHANGE}
            disabled={busy}
            onPress={onKeepChange}
            style={[layout.row, styles.change]}
          >
            <CoinsIcon size={20} color={colors.iconColor} />
            <View>
              <Text size={17} weight="medium">
                {changeLabel}
              </Text>
              <SmallText size={13}>{KEEP_CHANGE}</SmallText>
            </View>
          </Touchable>
        )}
        <ErrorText message={error} style={styles.error} />
      </View>
      <KeypadFooter actionLabel="Done" busy={busy} onAction={onDone} onKey={onKey} />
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
