import { useStore } from '@/lib/useStore';
import { CARD_TENDER, cashTender } from '@/payments/data/posPayments';
import { ChargeScreen } from '@/payments/view/charge/ChargeScreen';
import { completePayment, payLater } from '../data/desk/checkout';
import type { OrderDesk } from '../data/desk/orderDesk';
import { prepareLinkSnapshot } from '../data/desk/printSnapshot';

/** The charge screen of the desk's order. Until the checkout opens, taps on the menu do not redraw it. */
export function OrderCheckout({ desk }: { desk: OrderDesk }) {
  const tab = useStore(desk.state, (state) => state.checkoutPrices && state.order.tab);
  const priced = useStore(desk.state, (state) => state.checkoutPrices);
  const countryCode = useStore(desk.state, (state) => state.countryCode);
  if (!tab || !priced) return null;

  const { fulfillmentType, deliveryDetails } = tab;
  return (
    <ChargeScreen
      key={tab.id}
      visible
      tab={tab}
      items={priced.draft.items}
      checkoutDraft={{ ...priced.draft, fulfillmentType, deliveryDetails }}
      staffName={desk.till.staff.fullName}
      restaurantId={desk.till.restaurant.id}
      restaurantCountryCode={countryCode}
      subtotalAmountMinor={priced.netSubtotalMinor}
      discountAmountMinor={priced.allDiscountsMinor}
      taxAmountMinor={priced.taxAmountMinor}
      taxLabel={priced.taxLabel}
      serviceChargeAmountMinor={priced.serviceChargeAmountMinor}
      serviceChargeLabel={priced.serviceChargeLabel}
      deliveryFeeAmountMinor={priced.deliveryFeeMinor}
      totalAmountMinor={priced.totalAmountMinor}
      onCompleteCash={(received, tip) => completePayment(desk, cashTender(received, tip))}
      onCompleteCard={() => completePayment(desk, CARD_TENDER)}
      onPayLater={() => payLater(desk)}
      preparePaymentLinkSnapshot={() => prepareLinkSnapshot(desk)}
      onLinkPaymentStarted={desk.end}
      onFinished={desk.end}
      onCancel={() => desk.update({ checkoutPrices: null })}
    />
  );
}
