import { useEffect } from 'react';
import { useStore } from '@/lib/useStore';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { leaveRemovedOrder } from '../../data/desk/switchingOrders';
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
  const { ending } = carousel;
  const tabId = useStore(desk.state, (state) => state.order.tab?.id);
  // One that staff have just chosen takes its place anyway.
  const isBusy = useStore(desk.state, (state) => state.busy || state.loading);
  const isQuiet = useStore(dialogs, (dialog) => dialog === null) && isPanelQuiet;
  const mustLeave = !isBusy && (ending === 'voided' || (ending === 'closed' && isQuiet));

  useEffect(() => {
    if (tabId && ending && mustLeave) leaveRemovedOrder(desk, ending);
  }, [desk, tabId, ending, mustLeave]);

  return null;
}
