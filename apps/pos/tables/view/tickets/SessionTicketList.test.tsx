// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { type Till, TillContext } from '@/session/view/useTill';
import { renderUi } from '@/ui/testing/renderUi';
import { loadSessionTickets, openSessionTicket } from '../../data/sessionTicketApi';
import type { SessionTicket } from '../../model/sessionTicket';
import { SessionTicketList } from './SessionTicketList';

vi.mock('@/backend/watchRealtime', () => ({ watchRealtime: vi.fn(() => () => {}) }));
vi.mock('../../data/bill/tableBillApi', () => ({ loadTableBill: () => new Promise(() => {}) }));
vi.mock('../../data/sessionTicketApi');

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

it('names what "Void tab" would void, since staff may mean a single ticket', async () => {
  vi.mocked(loadSessionTickets).mockResolvedValue([ticketOf('1', 2_000)]);
  renderList();
  fireEvent.click(await screen.findByRole('button', { name: 'Actions' }));
  expect(screen.getByRole('heading', { name: 'T5 · 1 ticket · £20.00' })).toBeTruthy();
});
