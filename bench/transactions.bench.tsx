// @vitest-environment jsdom
import { act } from '@testing-library/react';
import { it } from 'vitest';
import { createTransactionLists } from '@/transactions/data/list/transactionLists';
import { withAnswer } from '@/transactions/model/list/tabState';
import type { PosTransaction } from '@/transactions/model/transaction';
import { TransactionList } from '@/transactions/view/list/TransactionList';
import { rendersDuring } from '@/ui/testing/renderCounter';
import { renderUi } from '@/ui/testing/renderUi';
import { figuresOf } from './support/figures';

const report = figuresOf('Transactions');
/**
 * One fixed moment, so that the times in two answers are equal and cannot cause a redraw.
 */
const AT = '2026-06-12T12:00:00Z';

/** Fresh objects every time, as from the network. */
function answer(firstRefund = 0) {
  // Ids and values repeat from answer to answer. The first row's refund is the one thing that can
  // differ, so a redraw of any other row comes from the new objects alone.
  const rows = Array.from({ length: 20 }, (_, index) => ({
    id: `payment-${index}`,
    amount: 2000,
    refundedAmount: index === 0 ? firstRefund : 0,
    status: 'succeeded',
    provider: 'cash',
    createdAt: AT,
    order: { orderType: 'to_go', placedAt: AT, items: [{ quantity: 1 }] },
  })) as PosTransaction[];
  return { rows, total: 20, page: 0, statuses: [], paymentMethods: [], testMode: false };
}

it('redraws on a refresh', async () => {
  const lists = createTransactionLists('restaurant', null);
  function refresh(firstRefund?: number) {
    // Loading and answer go through separate `act` calls, so React renders both states; within one
    // call the updates could be batched into a single render.
    act(() => lists.change(() => ({ loading: true })));
    act(() => lists.change((state) => withAnswer(state, answer(firstRefund))));
  }
  renderUi(<TransactionList lists={lists} active todayOnly={false} hiddenColumns={[]} onOpen={() => {}} />);
  // Fills the list beforehand, so that the refresh counted next brings nothing new.
  refresh();

  const unchanged = await rendersDuring(() => refresh());
  report('Rows redrawn by an unchanged refresh', unchanged.TransactionRow ?? 0, {
    budget: 0,
    unit: 'renders',
  });
  const changed = await rendersDuring(() => refresh(500));
  // A refund of 500 on one of 20 rows has to redraw that row. A missing count therefore becomes
  // NaN, where a 0 would pass for a figure within budget.
  report('Rows redrawn by one refund', changed.TransactionRow ?? Number.NaN, { budget: 1, unit: 'renders' });
});
