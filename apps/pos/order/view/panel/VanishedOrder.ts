import { useEffect, useRef } from 'react';
import { useStore } from '@/lib/useStore';
import { changedUnasked } from '@/ui/taps/tapGuard';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { may } from '../../data/desk/orderState';
import { leaveRemovedOrder, navigateOrder } from '../../data/desk/switchingOrders';
import type { CarouselView } from '../../data/orderCarousel';
import type { OrderDialogs } from '../dialogs/orderDialogs';

interface VanishedOrderProps {
  desk: OrderDesk;
  dialogs: OrderDialogs;
  carousel: CarouselView;
  /** Nothing is under way on the panel. */
  isPanelQuiet: boolean;
}

/**
 * Moves on from an order that was voided elsewhere at once, and from one that was closed when staff pause. A dish meant
 * for it must not land on the order that comes up. Draws nothing, and so the panel need not follow the dialogs.
 */
export function VanishedOrder({ desk, dialogs, carousel, isPanelQuiet }: VanishedOrderProps): null {
  const { removedTabId, replacement, isClosed } = carousel;
  const tabId = useStore(desk.state, (state) => state.order.tab?.id);
  // One that staff have just chosen takes its place anyway.
  const isBusy = useStore(desk.state, (state) => state.busy || state.comingOrder !== null);
  const maySwitch = useStore(desk.state, (state) => may(state, 'swipe'));
  const isQuiet = useStore(dialogs, (dialog) => dialog === null) && isPanelQuiet;
  const isStranded = isClosed && !(replacement && maySwitch);
  const mustLeave = removedTabId !== null ? !isBusy : isStranded && isQuiet;
  const triedMove = useRef<string | null>(null);

  useEffect(() => {
    if (!tabId || !mustLeave) return;
    const isChoosing = () => dialogs.get()?.kind === 'itemEditor';
    void leaveRemovedOrder(desk, isChoosing).then((hasMoved) => hasMoved && changedUnasked());
    changedUnasked();
  }, [desk, dialogs, tabId, mustLeave]);

  useEffect(() => {
    if (!replacement) triedMove.current = null;
    if (!replacement || !isQuiet || !maySwitch) return;
    const move = `${tabId}>${replacement.tab.id}`;
    if (triedMove.current === move) return;
    triedMove.current = move;
    changedUnasked();
    void navigateOrder(desk, replacement, { isAsked: false }).then(() => changedUnasked());
  }, [desk, tabId, replacement, isQuiet, maySwitch]);

  return null;
}
