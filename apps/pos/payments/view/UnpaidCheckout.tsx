/*
 * Opens the charge screen for an order that has been placed but not paid. The data is either
 * remembered or loaded; until it is there, a small bar stands in that staff can close. The chosen
 * tender then goes back with that same data to be collected. Cancelling, finishing, failing to
 * open and starting a link all end in the one onClose, upon which the owner has to take the view
 * away.
 */
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { navigation } from '@/session/data/navigation';
import { useTill } from '@/session/view/useTill';
import { posTabTitle } from '@/tabs/model/tabTitles';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { usePosModalAppearance } from '@/ui/modals/posModalAppearance';
import { showLargeFailure } from '@/ui/notices/showNotices';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { useStableCallback } from '@/ui/useStableCallback';
import { CARD_TENDER, cashTender, type Tender } from '../data/posPayments';
import {
  collectUnpaidOrder,
  loadUnpaidCheckout,
  rememberedCheckout,
  type UnpaidCheckoutData,
  type UnpaidCheckoutRequest,
} from '../data/unpaidCheckout';
import { discountedFigures } from '../model/chargeLines';
import type { PendingLinkPayment } from '../model/pendingLinkPayment';
import { ChargeScreen } from './charge/ChargeScreen';

export interface UnpaidCheckoutProps extends UnpaidCheckoutRequest {
  /** The order's link, when staff have chosen to change its method. */
  resumePayment?: PendingLinkPayment;
  /** The checkout is over: cancelled, failed to open, paid, or handed to a link. */
  onClose(): void;
}

function useCheckoutData({
  orderId,
  feed,
  resumePayment,
  onClose,
}: UnpaidCheckoutProps): UnpaidCheckoutData | null {
  const till = useTill();
  // Read once, when the view mounts. A later change of orderId alone would not replace it.
  const [data, setData] = useState(() => rememberedCheckout(orderId, resumePayment));
  // Callbacks that keep their identity leave the effect below to depend on the data alone; a
  // rerender of the owner does not restart the load.
  const close = useStableCallback(onClose);
  const load = useStableCallback((signal: AbortSignal) =>
    loadUnpaidCheckout(till, { orderId, feed }, signal),
  );

  useEffect(() => {
    // Remembered data needs no load. Once loaded data arrives, the effect is cleaned up and
    // returns here, so going to another screen no longer closes the checkout through this
    // subscription.
    if (data) return;
    const opening = new AbortController();
    // One that is slow to come must not open over the screen that staff have gone on to.
    const stopFollowing = navigation.subscribe(close);
    load(opening.signal).then(setData, (error: unknown) => {
      // After an abort the view has already moved on, so the failure gets no notice and closes
      // nothing.
      if (opening.signal.aborted) return;
      showLargeFailure('Could not open payment', error, 'The unpaid order could not be opened.');
      close();
    });
    // Runs on unmount as well as on arrival, where the abort comes too late to matter.
    return () => {
      stopFollowing();
      opening.abort();
    };
  }, [data, load, close]);
  return data;
}

function OpeningBar({ onClose }: { onClose(): void }) {
  const { colors } = useTheme();
  // The backdrop colour is taken out because the rest is spread as the style of the bar.
  const { backdropColor: _, ...look } = usePosModalAppearance({ opaque: true });
  return (
    <View style={[layout.row, look, styles.bar]}>
      <ActivityIndicator color={colors.loadingIndicator} />
      <Text aria-live="polite" weight="medium">
        Opening payment…
      </Text>
      <Touchable
        aria-label="Cancel opening payment"
        onPress={onClose}
        style={[layout.centered, styles.close]}
      >
        <Text weight="medium" color="textLink">
          Close
        </Text>
      </Touchable>
    </View>
  );
}

function OrderCheckout(props: UnpaidCheckoutProps) {
  const till = useTill();
  const data = useCheckoutData(props);
  const { onClose } = props;
  if (!data) return <OpeningBar onClose={onClose} />;

  const { tab, draft, snapshot, collection } = data;
  // With a draft, subtotal and discount are worked out from its items. Without one, the tab's
  // stored figures are used as they are.
  const figures = draft
    ? discountedFigures(tab, draft.items)
    : { subtotalAmountMinor: tab.subtotalAmount, discountAmountMinor: tab.discountAmount };
  const collect = (tender: Tender) => collectUnpaidOrder(till, data, tender);
  // An order with a collection can be paid by cash or card only. The screen is told not to allow
  // links for it, and this refuses one that is asked for all the same.
  async function snapshotForLink() {
    if (collection) throw new Error('Collect this pickup using cash or an external card payment.');
    return snapshot;
  }
  // The snapshot and the included tip are passed on only for a collection. An order without a
  // draft shows no items of its own.
  return (
    <ChargeScreen
      inline
      visible
      tab={tab}
      items={draft?.items ?? []}
      checkoutDraft={draft}
      orderSnapshot={collection && snapshot}
      includedTipAmountMinor={collection?.includedTip}
      allowPaymentLinks={!collection}
      staffName={till.staff.fullName}
      restaurantId={till.restaurant.id}
      restaurantCountryCode={data.countryCode}
      {...figures}
      taxAmountMinor={tab.taxAmount}
      taxLabel={snapshot.taxLabel}
      serviceChargeAmountMinor={tab.serviceChargeAmount}
      serviceChargeLabel="Service charge"
      deliveryFeeAmountMinor={snapshot.deliveryFee}
      totalAmountMinor={tab.totalAmount}
      // An order that was placed online has no tab.
      namedBill={{ name: posTabTitle(tab), ticketIds: [tab.id || data.orderId] }}
      onCompleteCash={(received, tip) => collect(cashTender(received, tip))}
      onCompleteCard={() => collect(CARD_TENDER)}
      preparePaymentLinkSnapshot={snapshotForLink}
      onLinkPaymentStarted={onClose}
      onFinished={onClose}
      onCancel={onClose}
    />
  );
}

/** Collects an order that reached the kitchen unpaid. It covers the view that holds it. */
export function UnpaidCheckout(props: UnpaidCheckoutProps) {
  // The key gives each order a fresh mount. Without it, the data of the first order would stay in
  // state and be charged under the second.
  return <OrderCheckout key={props.orderId} {...props} />;
}

const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    bottom: 100,
    zIndex: 100,
    alignSelf: 'center',
    maxWidth: 560,
    gap: 12,
    paddingLeft: 20,
    paddingVertical: 6,
    // It lies on tickets of its own colour.
    boxShadow: '0 4px 18px rgba(0,0,0,0.25)',
  },
  close: { minHeight: 44, paddingHorizontal: 20 },
});
