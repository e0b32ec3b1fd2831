/*
 * Decides what the pending links lay over the app: a load error that retries when tapped, the
 * status panel of the open tab, or nothing. One read of the pendingLinks store settles it, and an
 * error takes precedence over an open panel.
 */
import { StyleSheet } from 'react-native';
import { useStore } from '@/lib/useStore';
import { Touchable } from '@/ui/buttons/Touchable';
import { usePosModalAppearance } from '@/ui/modals/posModalAppearance';
import { DismissibleError } from '@/ui/notices/DismissibleError';
import { Text } from '@/ui/Text';
import { pendingLinks, reloadPendingLinks } from '../../data/links/pendingLinks';
import { PaymentLinkStatusPanel } from './PaymentLinkStatusPanel';

function LoadFailure({ message }: { message: string }) {
  // The backdrop's colour is left out because the rest is passed on as a style.
  const { backdropColor: _, ...look } = usePosModalAppearance({ opaque: true });
  return (
    <DismissibleError style={[styles.failure, look]}>
      <Touchable onPress={reloadPendingLinks}>
        <Text role="alert" color="negativeColor">
          {`${message} Tap to retry.`}
        </Text>
      </Touchable>
    </DismissibleError>
  );
}

/** What the pending links show above every screen: the panel that is open, or why they could not be loaded. */
export function PendingLinkPayments() {
  const { sessions, openTabId, loadError } = useStore(pendingLinks);
  if (loadError) return <LoadFailure message={loadError} />;
  const open = sessions.find(({ payment }) => payment.tab.id === openTabId);
  // The key mounts a fresh panel when another tab is opened, since the closing guard and the
  // animated values in useSheetMotion serve a single opening.
  return open ? <PaymentLinkStatusPanel key={openTabId} session={open} /> : null;
}

const styles = StyleSheet.create({
  failure: {
    position: 'absolute',
    bottom: 100,
    alignSelf: 'center',
    maxWidth: 560,
    paddingLeft: 20,
    paddingVertical: 6,
  },
});
