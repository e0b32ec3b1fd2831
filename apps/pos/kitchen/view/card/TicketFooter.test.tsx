// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { renderUi } from '@/ui/testing/renderUi';
import { kitchenOrders } from '../../model/kitchenOrders';
import { ticketFace } from '../../model/ticketFace';
import { TicketFooter } from './TicketFooter';

it('a double tap accepts an order without calling it ready', () => {
  // The footer times presses with performance.now, so the test moves this clock by hand instead of
  // waiting.
  const now = vi.spyOn(performance, 'now').mockReturnValue(10_000);
  const act = vi.fn();
  const footer = (status: string) => {
    const row = { id: 'order', status, order_items: [{ id: 'soup', title_snapshot: 'Soup' }] };
    const order = kitchenOrders({ orders: [row], variations: [], groups: [] })[0]!;
    const actions = { act, print() {}, onFocus() {}, onPay() {} };
    const sizes = { cardWidth: 200, cardHeight: 200, focused: false, overflows: false };
    return <TicketFooter {...sizes} order={order} face={ticketFace(order, false)} actions={actions} />;
  };
  const press = () => fireEvent.click(screen.getByRole('button'));
  const taken = () => act.mock.calls.map(([{ action }]) => action);

  const { rerender } = renderUi(footer('pending'));
  press();
  // Rerendering keeps the footer mounted, and with it the memory of the last press, while the
  // button's step turns from accept to complete.
  rerender(footer('accepted'));
  now.mockReturnValue(10_350);
  press();
  expect(taken()).toEqual(['accept']);
  // 600 ms after the accepted press, this one counts. The ignored press at 10,350 must not restart
  // the wait, or only 250 ms would have passed and this would be ignored too.
  now.mockReturnValue(10_600);
  press();
  expect(taken()).toEqual(['accept', 'complete']);
});
