import { useMemo } from 'react';
import { text } from '@/lib/looseValues';
import { openUnpaidCheckout } from '@/payments/data/unpaidHandOff';
import { useTill } from '@/session/view/useTill';
import type { KitchenFeed } from '@/tabs/model/kitchenFeed';
import { useActionOn } from '@/ui/useBusyAction';
import { useStableCallback } from '@/ui/useStableCallback';
import { printKitchenTicket } from '../data/printKitchenTicket';
import type { KitchenOrder } from '../model/kitchenOrders';
import type { SharedCardProps, TicketActions } from './card/ticketProps';

/** The cards' actions read the feed and the staff member when pressed, so that neither redraws a card. */
export function useSharedCardProps(
  feed: KitchenFeed | null,
  act: TicketActions['act'],
  setFocusedId: (orderId: string | null) => void,
): SharedCardProps {
  const { restaurant, staff } = useTill();
  const printing = useActionOn(
    (order: KitchenOrder) => printKitchenTicket(restaurant.id, order, staff.fullName),
    // It tells staff itself what becomes of it.
    () => undefined,
  );
  const print = useStableCallback(printing.start);
  const printingId = printing.target?.id ?? null;

  const onPay = useStableCallback(({ id, raw }: KitchenOrder) => {
    setFocusedId(null);
    openUnpaidCheckout({ orderId: id, feed: feed ?? undefined }, text(raw.pos_tab_id));
  });

  const actions = useMemo(
    (): TicketActions => ({ act, print, onPay, onFocus: setFocusedId }),
    [act, print, onPay, setFocusedId],
  );
  const timezone = feed?.restaurant?.timezone || 'UTC';
  return useMemo(() => ({ actions, printingId, timezone }), [actions, printingId, timezone]);
}
