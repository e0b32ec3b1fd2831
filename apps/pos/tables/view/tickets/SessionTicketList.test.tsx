// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { watchRealtime } from '@/app/backend/watchRealtime';
import { type Till, TillContext } from '@/app/session/view/useTill';
import { renderUi } from '@/ui/testing/renderUi';
import { loadSessionTickets, openSessionTicket } from '../../data/sessionTicketApi';
import { voidTableSession } from '../../data/tableSessionApi';
import type { SessionTicket } from '../../model/sessionTicket';
import { SessionTicketList } from './SessionTicketList';

vi.mock('@/app/backend/watchRealtime', () => ({ watchRealtime: vi.fn(() => () => {}) }));
vi.mock('../../data/bill/tableBillApi', () => ({ loadTableBill: () => new Promise(() => {}) }));
vi.mock('../../data/sessionTicketApi');
vi.mock('../../data/tableSessionApi');

const ticketOf = (id: string, customer_total_amount: number) =>
  ({
    ...{ id, pos_tab_id: id, customer_total_amount, currency: 'GBP', order_items: [] as object[] },
    ...{ status: 'accepted', payment_status: 'not_paid', order_number: id },
  }) as SessionTicket;

function renderList() {
  const till = { restaurant: { id: 'r1' }, register: {}, staff: { id: 'maya' } } as Till;
  renderUi(
    <TillContext value={till}>
      <SessionTicketList
        sessionId="s1"
        tableName="T5"
        isQrTable={false}
        onMove={vi.fn()}
        onEnded={vi.fn()}
        onCheckoutChange={vi.fn()}
      />
    </TillContext>,
  );
}

it('opens nothing that a new ticket, which comes up by itself, would take the place of', async () => {
  vi.mocked(loadSessionTickets).mockResolvedValue([ticketOf('1', 2_000)]);
  vi.mocked(openSessionTicket).mockReturnValue(new Promise(() => {}));
  renderList();
  await act(async () => fireEvent.click(await screen.findByRole('button', { name: 'New ticket' })));
  for (const name of ['Actions', 'Add discount'])
    expect(screen.getByRole('button', { name }).getAttribute('aria-disabled')).toBe('true');
});

it('voids a tab as it was when staff chose to, not with what another till has added behind the menu', async () => {
  vi.mocked(loadSessionTickets).mockResolvedValue([ticketOf('1', 2_000)]);
  renderList();
  fireEvent.click(await screen.findByRole('button', { name: 'Actions' }));
  fireEvent.click(screen.getByRole('button', { name: 'Void tab' }));

  // Staff may mean a single ticket.
  expect(screen.getByRole('heading', { name: 'T5 · 1 ticket · £20.00' })).toBeTruthy();

  vi.mocked(loadSessionTickets).mockResolvedValue([ticketOf('1', 2_000), ticketOf('2', 65_000)]);
  act(() => void vi.mocked(watchRealtime).mock.lastCall![0].refresh());
  await screen.findByText(/Ticket 2/);
  await act(async () => fireEvent.click(screen.getByRole('button', { name: 'Comp' })));
  expect(voidTableSession).toHaveBeenCalledWith(
    { restaurantId: 'r1', sessionId: 's1' },
    'maya',
    'comp',
    2_000,
  );
});
