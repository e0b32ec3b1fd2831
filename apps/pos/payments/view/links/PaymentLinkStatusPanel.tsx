/*
 * Hangs a link's status from the top of the window as a sheet over a dimmed backdrop. While the
 * session's store holds no confirmation, the sheet shows its outline and LinkStatusBody; once
 * there is one, it grows to the whole window and cross-fades to the confirmation screen. The
 * backdrop, the pull tab, the body and the modal itself all close through motion.close, which
 * slides the sheet away before closePaymentLink is called.
 */
import { StyleSheet, useWindowDimensions } from 'react-native';
import Animated from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from '@/lib/useStore';
import { Pressable } from '@/ui/buttons/Pressable';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalBackdrop } from '@/ui/modals/PosModalBackdrop';
import { usePosModalAppearance } from '@/ui/modals/posModalAppearance';
import { SessionToastStack } from '@/ui/notices/SessionToastStack';
import { useStableCallback } from '@/ui/useStableCallback';
import type { PendingPaymentSession } from '../../data/links/linkSession';
import { closePaymentLink } from '../../data/links/pendingLinks';
import type { LinkDelivery } from '../../model/pendingLinkPayment';
import { PaymentConfirmationScreen } from '../confirmation/PaymentConfirmationScreen';
import { LinkStatusBody } from './LinkStatusBody';
import { PULL_TAB_DEPTH, SheetOutline } from './SheetOutline';
import { useSheetMotion } from './useSheetMotion';

/**
 * Height left under the sheet, on top of the bottom inset. The pull tab hangs 25 into it, which
 * leaves 47 of backdrop to press.
 */
const KEPT_FREE_BELOW = 72;

function useSheetHeight(delivery: LinkDelivery): number {
  const { height } = useWindowDimensions();
  // In a window 1000 high with a bottom inset of 20, a QR sheet gets max(620, 750) = 750 and any
  // other max(420, 540) = 540, both under the cap of 908. In one 600 high, the cap of 508
  // overrides the minimum of 620.
  const wanted = delivery === 'qr' ? Math.max(620, 0.75 * height) : Math.max(420, 0.54 * height);
  return Math.min(wanted, height - useSafeAreaInsets().bottom - KEPT_FREE_BELOW);
}

/** Shows how far a link has got, and grows into its confirmation once it is paid. */
export function PaymentLinkStatusPanel({ session }: { session: PendingPaymentSession }) {
  const { tab, delivery, taxLabel } = session.payment;
  const { width, height: windowHeight } = useWindowDimensions();
  const { backgroundColor, borderColor, borderWidth } = usePosModalAppearance({ opaque: true });
  const height = useSheetHeight(delivery);
  const confirmation = useStore(session.state, (state) => state.confirmation);
  // TypeScript narrows confirmation through this constant, so the confirmation screen below gets a
  // payment that is not null.
  const expanded = confirmation !== null;
  // Reached at the end of the slide, or straight from the confirmation's onDone, which skips the
  // slide.
  const onClosed = useStableCallback(() => closePaymentLink(tab.id));
  const motion = useSheetMotion({ height, windowHeight, expanded, onClosed });

  // The body stays mounted after payment so that it can fade out over the growing confirmation,
  // hidden meanwhile from touches and screen readers. The sheet's view adds the pull tab's depth
  // only while the tab is drawn.
  return (
    <PosModal visible custom onClose={motion.close}>
      <PosModalBackdrop opacity={motion.dimmed} />
      <Pressable
        role="button"
        aria-label="Minimize payment link"
        onPress={motion.close}
        style={StyleSheet.absoluteFill}
      />
      <Animated.View
        aria-modal
        style={[styles.hanging, { height: expanded ? windowHeight : height + PULL_TAB_DEPTH }, motion.slide]}
      >
        {expanded ? (
          <Animated.View
            style={[{ backgroundColor, borderColor, borderWidth }, styles.clipped, motion.growth]}
          >
            <Animated.View style={[{ height: windowHeight }, motion.fadeIn]}>
              <PaymentConfirmationScreen payment={confirmation} taxLabel={taxLabel} onDone={onClosed} />
            </Animated.View>
          </Animated.View>
        ) : (
          <SheetOutline width={width} height={height} onPull={motion.close} />
        )}
        <Animated.View
          aria-hidden={expanded}
          style={[styles.hanging, { height, pointerEvents: expanded ? 'none' : 'auto' }, motion.fadeOut]}
        >
          <LinkStatusBody session={session} onMinimize={motion.close} />
        </Animated.View>
      </Animated.View>
      <SessionToastStack />
    </PosModal>
  );
}

const styles = StyleSheet.create({
  hanging: { position: 'absolute', top: 0, left: 0, right: 0 },
  clipped: { overflow: 'hidden' },
});
