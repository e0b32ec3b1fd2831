/*
 * Draws one pending link as a pill in the footer's row, with its name, its amount and a mark for
 * its status. The status text from the session's store picks the mark, and "Paid" also starts an
 * exit whose end calls dismissFooterPayment. A pill places itself by its index, so when another
 * leaves the row, those after it glide into their new places.
 */
import { MoneyIcon } from 'phosphor-react-native/src/icons/Money';
import { memo, useEffect } from 'react';
import { View } from 'react-native';
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { useStore } from '@/lib/useStore';
import { isTableTicket } from '@/tabs/model/tab';
import { posTabTitle, withCustomerName } from '@/tabs/model/tabTitles';
import { Touchable } from '@/ui/buttons/Touchable';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { useGliding } from '@/ui/useGliding';
import type { PendingPaymentSession } from '../../data/links/linkSession';
import { dismissFooterPayment, openPaymentLink } from '../../data/links/pendingLinks';
import { linkStatusText } from '../../model/linkProgress';
import { StepBadge } from './StepBadge';
import { SETTLE } from './useSheetMotion';

/**
 * The footer works out the width of its row from this size and the gap, so the two must go on
 * describing how pills are really placed.
 */
export const PILL = { width: 230, height: 48 };
export const PILL_GAP = 8;
/**
 * Shared with the footer, so that the row narrows in step with the pills that close up.
 */
export const CLOSE_RANKS = { duration: 320, easing: SETTLE };

const PAID_PAUSE_MS = 350;
const PAID_EXIT = { duration: 350, easing: Easing.inOut(Easing.cubic) };

/** Slides to its place in the row and, once paid, sinks out of it. */
function usePillMotion(tabId: string, index: number, isPaid: boolean) {
  // One place is 230 + 8 = 238 wide, so the pill at index 2 stands at 476.
  const x = useGliding(index * (PILL.width + PILL_GAP), CLOSE_RANKS);
  const gone = useSharedValue(0);
  useEffect(() => {
    if (!isPaid) return;
    // The callback runs on the UI thread, so the dismissal has to be handed back to the React
    // Native thread. An animation that was cut short reports false and leaves the payment where it
    // is.
    const exit = withTiming(1, PAID_EXIT, (finished) => {
      if (finished) scheduleOnRN(dismissFooterPayment, tabId);
    });
    // The badge closes its ring in 250 ms, within this pause of 350, so the check mark is seen
    // before the pill sinks. The payment is dismissed about 700 ms after it turns paid.
    gone.set(withDelay(PAID_PAUSE_MS, exit));
  }, [gone, isPaid, tabId]);
  // One value drives both the fade and the fall: at 0.5 the pill is half transparent and 25 lower.
  return useAnimatedStyle(() => ({
    opacity: 1 - gone.get(),
    transform: [{ translateX: x.get() }, { translateY: gone.get() * 50 }],
  }));
}

export const PaymentPill = memo(function PaymentPill({
  session,
  index,
}: {
  session: PendingPaymentSession;
  index: number;
}) {
  const { colors } = useTheme();
  const styles = useStyles();
  const { tab, delivery, totalAmountMinor } = session.payment;
  // The exact words matter: "Paid" and "Needs attention" are compared below, so a change of
  // wording in linkStatusText has to be made here too.
  const status = useStore(session.state, linkStatusText);
  const isPaid = status === 'Paid';
  const motion = usePillMotion(tab.id, index, isPaid);
  const amount = formatMinorCurrency(totalAmountMinor, tab.currency);
  // The first is printed on the pill, the second is spoken in its label.
  const [name, method] = delivery === 'qr' ? ['QR pay', 'QR Pay'] : ['Paylink', 'Link Pay'];
  // Staff know a table's ticket by no other number than its own.
  const order = isTableTicket(tab) ? posTabTitle(tab) : withCustomerName(`#${tab.tabNumber}`, tab);

  return (
    <Animated.View style={[styles.place, motion]}>
      <Touchable
        aria-label={`${posTabTitle(tab)}, ${amount}, ${method}, ${status}. Open payment`}
        onPress={() => openPaymentLink(tab.id)}
      >
        <GlassSurface {...PILL} borderRadius={26}>
          <View style={[layout.fill, layout.row, styles.content]}>
            <Text size={13} weight="medium" numberOfLines={1} style={layout.fill}>
              {`${name} ${order}`}
            </Text>
            <SmallText size={13}>{amount}</SmallText>
            {status === 'Needs attention' ? (
              <View style={[layout.centered, styles.attention]}>
                <MoneyIcon size={18} color="#FFFFFF" />
              </View>
            ) : (
              <StepBadge size={40} complete={isPaid} inProgress={!isPaid}>
                <MoneyIcon size={18} color={colors.primaryText} />
              </StepBadge>
            )}
          </View>
        </GlassSurface>
      </Touchable>
    </Animated.View>
  );
});

const useStyles = themedStyles(({ colors }) => ({
  place: { position: 'absolute' },
  content: { gap: 6, paddingLeft: 14, paddingRight: 4 },
  attention: { width: 32, height: 32, margin: 4, borderRadius: 16, backgroundColor: colors.negativeColor },
}));
