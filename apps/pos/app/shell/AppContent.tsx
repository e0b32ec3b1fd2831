import { StatusBar } from 'expo-status-bar';
import { useRef } from 'react';
import { View } from 'react-native';
import { IncomingCallerCard } from '@/delivery/view/caller/IncomingCallerCard';
import { PendingLinkPayments } from '@/payments/view/links/PendingLinkPayments';
import { ResumeUnpaidCheckout } from '@/payments/view/ResumeUnpaidCheckout';
import { selectedLocationId } from '@/session/model/authState';
import { TillProvider } from '@/session/view/TillProvider';
import { useAuth } from '@/session/view/useAuth';
import { scriptUpdates } from '@/settings/data/updates/appUpdates';
import { ApkUpdateBanner } from '@/settings/view/updates/ApkUpdateBanner';
import { BlurTarget } from '@/ui/glass/BlurTarget';
import { OverlayBlurTargetContext } from '@/ui/glass/blurTargets';
import { PosBackground } from '@/ui/glass/PosBackground';
import { layout } from '@/ui/layout';
import { BeneathLayers, CheckoutLayerProvider } from '@/ui/modals/CheckoutLayer';
import { Contained } from '@/ui/screens/Contained';
import { useTheme } from '@/ui/theme/useTheme';
import { RootNotices } from './RootNotices';
import { ScreenGate } from './ScreenGate';
import { Workers } from './Workers';

/** What floats over the main screens while a staff member is active. */
function StaffOverlays() {
  return (
    <>
      <Contained overlay>
        <IncomingCallerCard />
      </Contained>
      <Contained overlay>
        <ResumeUnpaidCheckout />
      </Contained>
      <Contained overlay>
        <PendingLinkPayments />
      </Contained>
    </>
  );
}

/** The current screen, and above it the app's layers in drawing order. A change of location starts them afresh. */
function LocationLayers() {
  const screen = useRef<View>(null);
  const isStaffed = useAuth((state) => state.activeStaff !== null);
  return (
    <CheckoutLayerProvider>
      <BlurTarget targetRef={screen} style={layout.fill}>
        <BeneathLayers>
          <ScreenGate />
        </BeneathLayers>
      </BlurTarget>
      <OverlayBlurTargetContext value={screen}>{isStaffed && <StaffOverlays />}</OverlayBlurTargetContext>
      <RootNotices />
    </CheckoutLayerProvider>
  );
}

export function AppContent() {
  const { mode } = useTheme();
  const locationId = useAuth(selectedLocationId);
  return (
    <View style={layout.fill} onStartShouldSetResponderCapture={scriptUpdates.markInteraction}>
      <PosBackground>
        <StatusBar style={mode === 'light' ? 'dark' : 'light'} />
        <Workers />
        <TillProvider key={locationId ?? 'signed-out'}>
          <Contained>
            <LocationLayers />
          </Contained>
        </TillProvider>
      </PosBackground>
      <ApkUpdateBanner />
    </View>
  );
}
