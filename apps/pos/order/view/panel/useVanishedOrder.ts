import { useEffect, useRef } from 'react';
import { useStore } from '@/lib/useStore';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { may } from '../../data/desk/orderState';
import { leaveRemovedOrder, navigateOrder } from '../../data/desk/switchingOrders';
import type { CarouselView } from '../../data/orderCarousel';

/** Moves on from an order that was voided elsewhere at once, and from one that was closed when staff pause. */
export function useVanishedOrder(desk: OrderDesk, carousel: CarouselView, isQuiet: boolean): void {
  const { removedTabId, replacement, isClosed } = carousel;
  const tabId = useStore(desk.state, (state) => state.order.tab?.id);
  const isBusy = useStore(desk.state, (state) => state.busy);
  const maySwitch = useStore(desk.state, (state) => may(state, 'swipe'));
  const isStranded = isClosed && !(replacement && maySwitch);
  const mustLeave = removedTabId !== null ? !isBusy : isStranded && isQuiet;
  const triedMove = useRef<string | null>(null);

  useEffect(() => {
    if (tabId && mustLeave) leaveRemovedOrder(desk);
  }, [desk, tabId, mustLeave]);

  useEffect(() => {
    if (!replacement) triedMove.current = null;
    if (!replacement || !isQuiet || !maySwitch) return;
    const move = `${tabId}>${replacement.tab.id}`;
    if (triedMove.current === move) return;
    triedMove.current = move;
    void navigateOrder(desk, replacement);
  }, [desk, tabId, replacement, isQuiet, maySwitch]);
}
