/*
 * Lays the pills of the footer's sessions in a strip that scrolls sideways. It follows the
 * pendingLinks store and gives each pill its index, from which the pill places itself. Because the
 * pills are positioned absolutely they add nothing to the row's size, so the row sets its own
 * width.
 */
import { StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle, withTiming } from 'react-native-reanimated';
import { useStore } from '@/lib/useStore';
import { DragScrollView } from '@/platform/scrolling';
import { footerSessionsOf, pendingLinks } from '../../data/links/pendingLinks';
import { CLOSE_RANKS, PaymentPill, PILL, PILL_GAP } from './PaymentPill';

export const LINK_PAYMENT_FOOTER_HEIGHT = 58;

/** A pill for each payment link that is out. */
export function PendingLinkPaymentsFooter({ height }: { height: number }) {
  const sessions = footerSessionsOf(useStore(pendingLinks));
  // Three pills need 3 × 238 − 8 = 706, as no gap follows the last. With no sessions the sum would
  // be −8, hence the floor of 0.
  const width = Math.max(0, sessions.length * (PILL.width + PILL_GAP) - PILL_GAP);
  const row = useAnimatedStyle(() => ({ width: withTiming(width, CLOSE_RANKS) }));
  return (
    <View style={[styles.strip, { height }]}>
      <DragScrollView horizontal showsHorizontalScrollIndicator={false} style={styles.scroller}>
        <Animated.View style={[{ height: PILL.height }, row]}>
          {sessions.map((session, index) => (
            <PaymentPill key={session.payment.tab.id} session={session} index={index} />
          ))}
        </Animated.View>
      </DragScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  strip: { marginHorizontal: 10, overflow: 'hidden' },
  scroller: { height: LINK_PAYMENT_FOOTER_HEIGHT, flexGrow: 0, flexShrink: 0 },
});
