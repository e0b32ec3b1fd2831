// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { renderUi } from '@/ui/testing/renderUi';
import { kitchenOrders } from '../../model/kitchenOrders';
import { ticketFace } from '../../model/ticketFace';
import { TicketItems } from './TicketItems';

it('shows the note of a ticket where no number of dishes can push it out of sight', () => {
  const row = { id: 'order', note: 'Nut allergy', order_items: [{ id: 'soup', title_snapshot: 'Soup' }] };
  const order = kitchenOrders({ orders: [row], variations: [], groups: [] })[0]!;
  const shared = { order, face: ticketFace(order, false), cardWidth: 200, cardHeight: 200, focused: false };
  const { container } = renderUi(<TicketItems {...shared} onOverflow={() => {}} />);
  expect(container.textContent).toMatch(/^NOTE: Nut allergy.*Soup/);
});
