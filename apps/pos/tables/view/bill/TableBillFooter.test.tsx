// @vitest-environment jsdom
import { screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { type Till, TillContext } from '@/app/session/view/useTill';
import { createStore } from '@/lib/store';
import { renderUi } from '@/ui/testing/renderUi';
import type { SessionTickets } from '../../data/sessionTickets';
import type { SessionTicket } from '../../model/sessionTicket';
import { TableBillFooter } from './TableBillFooter';

vi.mock('../../data/bill/tableBillApi', () => ({ loadTableBill: () => new Promise(() => {}) }));

it('names the total that "Pay" names while the bill is still on its way', () => {
  const soup = {
    status: 'accepted',
    payment_status: 'not_paid',
    customer_total_amount: 650,
    currency: 'GBP',
  };
  const tickets = [{ ...soup, pos_tab_id: 't1', order_items: [{}] } as SessionTicket];
  const list = { store: createStore({ tickets, summaryRevision: 0 }) } as unknown as SessionTickets;
  renderUi(
    <TillContext value={{ staff: { id: 's1' } } as Till}>
      <TableBillFooter list={list} busy={false} disabled={false} onPay={vi.fn()} />
    </TillContext>,
  );
  expect(screen.getAllByText('£6.50')).toHaveLength(2);
});
