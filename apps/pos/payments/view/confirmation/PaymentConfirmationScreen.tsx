/*
 * Shows a completed payment as a column whose parts rise into place one after another: tick,
 * heading, amount, a card of rows, and last the actions. A turn number given to each part sets its
 * delay, so the order on screen and the order in time agree. The actions take no taps at first,
 * which keeps a tap meant for the step before from closing the screen unseen. Reprints use the
 * documents that the payment itself carries, and a print warning that came with it is shown as a
 * notice.
 */
import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle';
import { type ReactNode, useEffect } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { DragScrollView } from '@/platform/scrolling';
import { printReceiptCopy } from '@/printing/data/printDocuments';
import type { DocumentKind } from '@/printing/model/documents/printDocument';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { useHasPassed } from '@/ui/useHasPassed';
import { useShortWindow } from '@/ui/useShortWindow';
import { showPrintWarning } from '../../data/paymentNotices';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { confirmationRows } from '../../model/confirmationRows';
import { PrintReceiptButton } from './PrintReceiptButton';

const STAGGER_MS = 50;
const RISE = { duration: 350, easing: Easing.out(Easing.cubic) };
/**
 * Turns 0 to 3 go to the tick, the heading, the amount and the card. Another part above the rows
 * has to raise this number, or it will rise together with the first row.
 */
const FIRST_ROW_TURN = 4;
/** Staff who tap on while a payment waits for its answer have yet to see the confirmation. */
const SEEN_AFTER_MS = 400;

/**
 * Fades its children in while they move up to their place. Nothing sets the progress back to 0, so
 * a later change of `turn` does not replay the rise.
 */
function Rising({
  turn,
  style,
  children,
}: {
  turn: number;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}) {
  const progress = useSharedValue(0);
  useEffect(() => {
    // Turn 4 waits 4 × 50 = 200 ms and is in place after 550 ms.
    progress.set(withDelay(turn * STAGGER_MS, withTiming(1, RISE)));
  }, [progress, turn]);
  // Halfway, at 0.5, the children are half opaque and 25 below their place.
  const rising = useAnimatedStyle(() => ({
    opacity: progress.get(),
    transform: [{ translateY: (1 - progress.get()) * 50 }],
  }));
  return <Animated.View style={[style, rising]}>{children}</Animated.View>;
}

/**
 * Renders nothing when the payment carries neither document; otherwise the menu offers just those
 * it has.
 */
function Reprints({ payment: { receiptPrint, kitchenPrint } }: { payment: CheckoutPayment }) {
  if (!receiptPrint && !kitchenPrint) return null;
  async function print(kind: DocumentKind) {
    const document = kind === 'receipt' ? receiptPrint : kitchenPrint;
    // Not reached from the menu, which leaves out a missing document. As the function is async,
    // the throw becomes a rejection, which the button shows as a failure.
    if (!document) throw new Error('Receipt could not be printed.');
    return printReceiptCopy(document);
  }
  return (
    <PrintReceiptButton variant="ghost" customer={!!receiptPrint} ticket={!!kitchenPrint} onPrint={print} />
  );
}

interface PaymentConfirmationScreenProps {
  payment: CheckoutPayment;
  taxLabel: string;
  onDone(): void;
}

/** The last step of every charge. It has no background: a step layer or a link's sheet lies behind it. */
export function PaymentConfirmationScreen({ payment, taxLabel, onDone }: PaymentConfirmationScreenProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const isShort = useShortWindow();
  // Opens the actions to taps through `pointerEvents`. They are laid out from the start, so
  // nothing shifts when this turns true.
  const isSeen = useHasPassed(SEEN_AFTER_MS);
  const { printWarning } = payment;
  const rows = confirmationRows(payment, taxLabel);

  // Depends on the warning alone, so rendering again with the same one does not repeat the notice.
  useEffect(() => {
    if (printWarning) showPrintWarning(printWarning);
  }, [printWarning]);

  return (
    <DragScrollView style={layout.fill} contentContainerStyle={[layout.centered, styles.column]}>
      <Rising turn={0}>
        <CheckCircleIcon size={isShort ? 40 : 56} weight="fill" color={colors.positiveColor} />
      </Rising>
      <Rising turn={1}>
        <Text role="heading" size={18} weight="medium">
          Transaction completed
        </Text>
      </Rising>
      <Rising turn={2}>
        <Text size={52} weight="medium">
          {formatMinorCurrency(payment.totalAmountMinor, payment.currency)}
        </Text>
      </Rising>
      <Rising turn={3} style={styles.card}>
        {rows.map(({ label, value }, position) => {
          // The last row is styled as the total, so `confirmationRows` has to put it there.
          const isTotal = position === rows.length - 1;
          const weight = isTotal ? 'semibold' : 'regular';
          // The label is also the key, so no two rows may share one. The actions take the turn
          // after the last row: with five rows that is 4 + 5 = 9, a delay of 450 ms.
          return (
            <Rising key={label} turn={FIRST_ROW_TURN + position} style={isTotal && styles.total}>
              <View
                role="group"
                aria-label={label}
                style={[layout.row, styles.row, isShort && styles.shortRow]}
              >
                <Text weight={weight} color={isTotal ? 'primaryText' : 'secondaryText'}>
                  {label}
                </Text>
                <Text weight={weight} numberOfLines={1} style={layout.shrink}>
                  {value}
                </Text>
              </View>
            </Rising>
          );
        })}
      </Rising>
      <Rising
        turn={FIRST_ROW_TURN + rows.length}
        style={[styles.actions, { pointerEvents: isSeen ? 'auto' : 'none' }]}
      >
        <PrimaryButton label="Done" onPress={onDone} />
        <Reprints payment={payment} />
      </Rising>
    </DragScrollView>
  );
}

/**
 * Shared by the card and the actions so that their edges line up: 480 wide, or the full width
 * where there is less room.
 */
const WIDE = { width: 480, maxWidth: '100%', marginTop: 8 } as const;

/**
 * A short window takes rows from 32 to 23 high, so five of them need 115 instead of 160, apart
 * from the total's own spacing.
 */
const useStyles = themedStyles(({ colors }) => ({
  column: { flexGrow: 1, gap: 8, padding: 20 },
  card: {
    ...WIDE,
    paddingHorizontal: 20,
    paddingVertical: 10,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: colors.subtleBorder,
    backgroundColor: colors.secondaryBackground,
  },
  row: { height: 32, justifyContent: 'space-between', gap: 24 },
  shortRow: { height: 23 },
  total: { marginTop: 6, paddingTop: 6, borderTopWidth: 1, borderColor: colors.elevatedDivider },
  actions: { ...WIDE, gap: 6 },
}));
