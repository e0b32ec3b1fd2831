import { useEffect, useLayoutEffect, useState } from 'react';
import { draftToOpen } from '@/app/session/data/handOffs';
import { loadCountryCode } from '@/app/session/data/restaurantCountry';
import { useTill } from '@/app/session/view/useTill';
import { useStore } from '@/lib/useStore';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { useScreenRefreshActive, useScreenVisible } from '@/ui/screens/screenVisibility';
import { startDesk } from '../data/desk/deskAtWork';
import { followCampaigns } from '../data/desk/deskCampaigns';
import { receiveOrders } from '../data/desk/incomingOrders';
import type { OrderDesk } from '../data/desk/orderDesk';
import { orderDeskAt } from '../data/desk/orderDesks';
import { forgetSettledTicket } from '../data/desk/switchingOrders';

function useSurroundings(desk: OrderDesk, menu: MenuSnapshot | null) {
  const { restaurant } = useTill();
  const isActive = useScreenRefreshActive();
  useErrorToast(
    useStore(desk.state, ({ campaignsError }) => campaignsError),
    'Campaigns unavailable',
    true,
  );

  useLayoutEffect(() => {
    desk.update({ isActive, menu });
  }, [desk, isActive, menu]);

  useEffect(() => {
    loadCountryCode(restaurant.id).then(
      (countryCode) => countryCode && desk.update({ countryCode }),
      () => undefined,
    );
  }, [desk, restaurant.id]);
}

function useIncomingOrders(desk: OrderDesk, uncoverPanel: () => void) {
  const handed = useStore(draftToOpen);
  const visible = useScreenVisible();

  useLayoutEffect(() => {
    if (visible) forgetSettledTicket(desk);
  }, [desk, visible]);

  useLayoutEffect(() => {
    if (handed) uncoverPanel();
  }, [handed, uncoverPanel]);

  useEffect(() => receiveOrders(desk), [desk]);
}

/** The location's desk, for as long as the screen is there. */
export function useOrderDesk(menu: MenuSnapshot | null, uncoverPanel: () => void): OrderDesk {
  const till = useTill();
  const [desk] = useState(() => orderDeskAt(till));
  useLayoutEffect(() => startDesk(desk, () => followCampaigns(desk)), [desk]);
  useSurroundings(desk, menu);
  useIncomingOrders(desk, uncoverPanel);
  return desk;
}
