import { useEffect } from 'react';
import { useStore } from '@/lib/useStore';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { leaveRemovedOrder } from '../../data/desk/switchingOrders';
import type { CarouselView } from '../../data/orderCarousel';

/** Leaves an order that was voided or closed elsewhere, unless another takes its place anyway. */
export function useVanishedOrder(
  desk: OrderDesk,
  ending: CarouselView['ending'],
  /** Staff are neither swiping nor about to send the order off themselves. */
  isPanelQuiet: boolean,
): void {
  const tabId = useStore(desk.state, (state) => state.order.tab?.id);
  const isBusy = useStore(desk.state, (state) => state.busy);
  useEffect(() => {
    if (tabId && ending && isPanelQuiet && !isBusy) leaveRemovedOrder(desk, ending);
  }, [desk, tabId, ending, isPanelQuiet, isBusy]);
}
