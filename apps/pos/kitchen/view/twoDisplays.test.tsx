// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { View } from 'react-native';
import { expect, it, vi } from 'vitest';
import { TouchGate } from '@/platform/TouchGate';
import { holdsScreens, tapGuard } from '@/ui/taps/tapGuard';
import { renderUi } from '@/ui/testing/renderUi';
import { touch } from '@/ui/testing/touch';
import { kitchenOrders } from '../model/kitchenOrders';
import { ticketFace } from '../model/ticketFace';
import { TicketItem } from './card/TicketItem';
import { useTicketFocus } from './useTicketFocus';

function ticket(kds_status = 'pending') {
  const order = { id: 'order', order_items: [{ id: 'soup', title_snapshot: 'Soup', kds_status }] };
  return kitchenOrders({ orders: [order], variations: [], groups: [] })[0]!;
}

const soup = (status: string, onAct: () => void) => {
  const order = ticket(status);
  const actions = { act: onAct, print() {}, onFocus() {}, onPay() {} };
  const face = ticketFace(order, false);
  const sizes = { cardWidth: 200, cardHeight: 200, focused: false };
  return (
    <TouchGate judge={tapGuard}>
      <View ref={holdsScreens}>
        <TicketItem {...sizes} item={order.items[0]!} order={order} face={face} actions={actions} />
      </View>
    </TouchGate>
  );
};

it('a dish that another display has just started is not called ready by a tap that meant to start it', () => {
  const onAct = vi.fn();
  const { rerender } = renderUi(soup('pending', onAct));
  rerender(soup('working', onAct));
  touch('Soup: Working. Mark ready');
  expect(onAct).not.toHaveBeenCalled();
});

it('a ticket that leaves focus mode by itself takes no tap to the card beneath', () => {
  const onAct = vi.fn();
  renderUi(soup('pending', onAct));
  const order = ticket();
  const { result, rerender } = renderHook(({ tickets }) => useTicketFocus(tickets, tickets), {
    initialProps: { tickets: [order] },
  });
  act(() => result.current[1]('order'));
  expect(result.current[0]).toEqual({ tickets: [order], index: 0 });
  rerender({ tickets: [] });
  expect(result.current[0]).toBeNull();
  touch('Soup: Not ready. Mark working');
  expect(onAct).not.toHaveBeenCalled();
});
