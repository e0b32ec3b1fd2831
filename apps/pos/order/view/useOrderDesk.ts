import { useEffect, useLayoutEffect, useState } from 'react';
import { loadCountryCode } from '@/app/session/data/restaurantCountry';
import { useTill } from '@/app/session/view/useTill';
import { joined } from '@/lib/listeners';
import { useStore } from '@/lib/useStore';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import { paymentToResume, pendingLinks } from '@/payments/data/links/pendingLinks';
import { draftToOpen, voidedDraftId } from '@/tabs/data/handOffs';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { useScreenRefreshActive, useScreenVisible } from '@/ui/screens/screenVisibility';
import { resumeCheckout } from '../data/desk/checkout';
import { createOrderDesk, type OrderDesk } from '../data/desk/orderDesk';
import { serveWaitingLines } from '../data/desk/orderEdits';
import {
  forgetSettledTicket,
  forgetVoidedDraft,
  loadCurrentTab,
  openHandedDraft,
} from '../data/desk/switchingOrders';
import { usePosCampaigns } from './usePosCampaigns';

function useSurroundings(desk: OrderDesk, menu: MenuSnapshot | null) {
  const { restaurant, currency } = useTill();
  const isActive = useScreenRefreshActive();
  const { campaigns, now, ready, error } = usePosCampaigns(restaurant.id, currency, isActive);
  useErrorToast(error, 'Campaigns unavailable', true);

  useLayoutEffect(() => {
    desk.update({ isActive, menu, campaigns, now, campaignsReady: ready });
  }, [desk, isActive, menu, campaigns, now, ready]);

  useEffect(() => {
    loadCountryCode(restaurant.id).then(
      (countryCode) => countryCode && desk.update({ countryCode }),
      () => undefined,
    );
  }, [desk, restaurant.id]);
}

/** Staff's own order first; then whatever other screens hand over, or void. */
function useIncomingOrders(desk: OrderDesk, uncoverPanel: () => void) {
  const handed = useStore(draftToOpen);
  const voidedId = useStore(voidedDraftId);
  const resumed = useStore(paymentToResume);
  // Until the stored links are known, any tab may be one that a customer is about to pay.
  const mayOpenTabs = useStore(pendingLinks, (links) => links.ready);
  const visible = useScreenVisible();

  useLayoutEffect(() => {
    if (visible) forgetSettledTicket(desk);
  }, [desk, visible]);

  useLayoutEffect(() => {
    if (handed) uncoverPanel();
  }, [handed, uncoverPanel]);

  useEffect(() => {
    if (mayOpenTabs) void loadCurrentTab(desk);
  }, [desk, mayOpenTabs]);

  useEffect(() => {
    if (!handed || !mayOpenTabs) return;
    void openHandedDraft(desk, handed.tab).then(() => draftToOpen.get() === handed && draftToOpen.clear());
  }, [desk, handed, mayOpenTabs]);

  useEffect(() => {
    // An order that is in the kitchen already has a checkout of its own.
    if (!resumed || resumed.tab.deferredOrderId || !mayOpenTabs) return;
    paymentToResume.clear();
    void resumeCheckout(desk, resumed);
  }, [desk, resumed, mayOpenTabs]);

  useEffect(() => {
    if (voidedId) forgetVoidedDraft(desk, voidedId);
  }, [desk, voidedId]);
}

/** The screen's desk. It lasts as long as the screen, which every lock and change of location removes. */
export function useOrderDesk(menu: MenuSnapshot | null, uncoverPanel: () => void): OrderDesk {
  const till = useTill();
  const [desk] = useState(() => createOrderDesk(till));
  useLayoutEffect(() => joined([desk.start(), serveWaitingLines(desk)]), [desk]);
  useSurroundings(desk, menu);
  useIncomingOrders(desk, uncoverPanel);
  return desk;
}
