// @vitest-environment jsdom
import { act, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { createStore, patchStore } from '@/lib/store';
import { type Till, TillContext } from '@/session/view/useTill';
import { renderUi } from '@/ui/testing/renderUi';
import { loadTableBill } from '../../data/bill/tableBillApi';
import type { SessionTickets } from '../../data/sessionTickets';
import type { SessionTicket } from '../../model/sessionTicket';
import type { TableBill } from '../../model/tableBill';
import { TableBillFooter } from './TableBillFooter';

vi.mock('../../data/bill/tableBillApi', () => ({ loadTableBill: vi.fn(() => new Promise(() => {})) }));

const ticket = (customer_total_amount: number) =>
  ({
    status: 'accepted',
    payment_status: 'not_paid',
    customer_total_amount,
    currency: 'GBP',
    pos_tab_id: `of ${customer_total_amount}`,
    order_items: [{}],
  }) as SessionTicket;

it('names in "Total" and "Pay" what the listed tickets come to, whichever bill is still on its way', async () => {
  let answer = (_bill: TableBill) => {};
  vi.mocked(loadTableBill).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const store = createStore({ tickets: [ticket(650)], summaryRevision: 0 });
  const list = { store } as unknown as SessionTickets;
  renderUi(
    <TillContext value={{ staff: { id: 's1' } } as Till}>
      <TableBillFooter list={list} busy={false} disabled={false} onPay={vi.fn()} />
    </TillContext>,
  );
  expect(screen.getAllByText('£6.50')).toHaveLength(2);

  const entries = [{ tab: { totalAmount: 600, discountAmount: 50 }, draft: { items: [] } }];
  answer({ entries, currency: 'GBP' } as unknown as TableBill);
  expect(await screen.findAllByText('£6.00')).toHaveLength(2);

  act(() => patchStore(store, { tickets: [ticket(600), ticket(300)] }));
  expect(screen.getAllByText('£9.00')).toHaveLength(2);
});
