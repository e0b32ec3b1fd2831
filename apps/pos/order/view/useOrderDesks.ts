import { useEffect, useLayoutEffect, useState } from 'react';
import { loadCountryCode } from '@/app/session/data/restaurantCountry';
import { useTill } from '@/app/session/view/useTill';
import { useStore } from '@/lib/useStore';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import { paymentToResume, pendingLinks } from '@/payments/data/links/pendingLinks';
import { draftToOpen, voidedDraftId } from '@/tabs/data/handOffs';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { useScreenRefreshActive, useScreenVisible } from '@/ui/screens/screenVisibility';
import { resumeCheckout } from '../data/desk/checkout';
import type { OrderDesk } from '../data/desk/orderDesk';
import { createOrderDesks, type OrderDesks } from '../data/desk/orderDesks';
import {
  forgetSettledTicket,
  forgetVoidedDraft,
  loadCurrentTab,
  openHandedDraft,
} from '../data/desk/switchingOrders';
import { usePosCampaigns } from './usePosCampaigns';

function useSurroundings(desks: OrderDesks, menu: MenuSnapshot | null) {
  const { restaurant, currency } = useTill();
  const isActive = useScreenRefreshActive();
  // Orders are still being saved, at their prices, once staff have gone to another screen.
  const needsCampaigns = useStore(desks.isSaving, (isSaving) => isActive || isSaving);
  const { campaigns, now, ready, error } = usePosCampaigns(restaurant.id, currency, needsCampaigns);
  useErrorToast(error, 'Campaigns unavailable', true);

  useLayoutEffect(() => {
    desks.surround({ isActive, menu, campaigns, now, campaignsReady: ready });
  }, [desks, isActive, menu, campaigns, now, ready]);

  useEffect(() => {
    loadCountryCode(restaurant.id).then(
      (countryCode) => countryCode && desks.surround({ countryCode }),
      () => undefined,
    );
  }, [desks, restaurant.id]);
}

/** Staff's own order first; then whatever other screens hand over, or void. */
function useIncomingOrders(desks: OrderDesks, desk: OrderDesk, uncoverPanel: () => void) {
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
    if (mayOpenTabs) void loadCurrentTab(desks);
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

  useEffect(() => {
    if (voidedId) forgetVoidedDraft(desk, voidedId);
  }, [desk, voidedId]);
}

/** The till's desks, and the one that is on the screen. They last as long as that, which every lock removes. */
export function useOrderDesks(menu: MenuSnapshot | null, uncoverPanel: () => void) {
  const till = useTill();
  const [desks] = useState(() => createOrderDesks(till));
  useLayoutEffect(() => desks.start(), [desks]);
  const desk = useStore(desks.current);
  useSurroundings(desks, menu);
  useIncomingOrders(desks, desk, uncoverPanel);
  return { desks, desk };
}
