import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from '@/lib/useStore';
import { paymentToResume, pendingLinks } from '@/payments/data/links/pendingLinks';
import { loadCountryCode } from '@/session/data/restaurantCountry';
import { useTill } from '@/session/view/useTill';
import { draftToOpen } from '@/tabs/data/handOffs';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { useScreenRefreshActive, useScreenVisible } from '@/ui/screens/screenVisibility';
import { resumeCheckout } from '../data/desk/checkout';
import type { OrderDesk } from '../data/desk/orderDesk';
import type { OrderDesks } from '../data/desk/orderDesks';
import { checkOwnOrder, forgetSettledOrder, openHandedDraft } from '../data/desk/switchingOrders';
import { campaignsError, orderDesksOf } from '../data/desk/tillDesks';

function useSurroundings(desks: OrderDesks) {
  const { restaurant } = useTill();
  const isActive = useScreenRefreshActive();
  useErrorToast(useStore(campaignsError), 'Campaigns unavailable', true);

  useLayoutEffect(() => desks.surround({ isActive }), [desks, isActive]);

  useEffect(() => {
    loadCountryCode(restaurant.id).then(
      (countryCode) => countryCode && desks.surround({ countryCode }),
      () => undefined,
    );
  }, [desks, restaurant.id]);
}

/** Staff's own order first; then whatever other screens hand over. */
export function useIncomingOrders(desks: OrderDesks, desk: OrderDesk, uncoverPanel: () => void) {
  const handed = useStore(draftToOpen);
  const resumed = useStore(paymentToResume);
  // Until the stored links are known, any tab may be one that a customer is about to pay.
  const mayOpenTabs = useStore(pendingLinks, (links) => links.ready);
  const visible = useScreenVisible();

  useLayoutEffect(() => {
    if (visible) forgetSettledOrder(desk);
  }, [desk, visible]);

  useLayoutEffect(() => {
    if (handed) uncoverPanel();
  }, [handed, uncoverPanel]);

  useEffect(() => {
    if (mayOpenTabs) void checkOwnOrder(desks);
  }, [desks, mayOpenTabs]);

  useEffect(() => {
    if (!handed || !mayOpenTabs) return;
    draftToOpen.clear();
    openHandedDraft(desks, handed.tab);
  }, [desks, handed, mayOpenTabs]);

  useEffect(() => {
    // An order that is in the kitchen already has a checkout of its own.
    if (!resumed || resumed.tab.deferredOrderId || !mayOpenTabs) return;
    paymentToResume.clear();
    void resumeCheckout(desks, resumed);
  }, [desks, resumed, mayOpenTabs]);
}

/** The till's desks, and the one that is on the screen. Every lock removes the screen, and they go on without it. */
export function useOrderDesks() {
  const [till] = useState(useTill());
  const [desks] = useState(() => orderDesksOf(till));
  useLayoutEffect(() => {
    desks.sitDown(till);
    return desks.leave;
  }, [desks, till]);
  const desk = useStore(desks.current);
  useSurroundings(desks);
  return { desks, desk };
}
