// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { renderUi } from '@/ui/testing/renderUi';
import { requestAdjustments } from '../../data/refunds/requestAdjustments';
import type { AdjustmentPayment, PaymentAdjustments } from '../../model/refunds/adjustments';
import { RefundPanel } from './RefundPanel';

// Replaces the module's exports with mocks, so the test decides what each load answers.
vi.mock('../../data/refunds/requestAdjustments');

/**
 * Amounts are in minor units: `answer(400)` leaves 1815 - 400 = 1415, shown as £14.15.
 */
const answer = (refundedMinor: number): PaymentAdjustments => {
  const amounts = { gross_amount: 1815, refunded_amount: refundedMinor, remaining: 1815 - refundedMinor };
  const payment = { id: 'p', currency: 'GBP', status: 'succeeded', refunds: [], ...amounts };
  return { canRefund: true, payments: [payment as unknown as AdjustmentPayment] };
};

it('offers what is left to refund now, and not when the drawer was opened', async () => {
  // The first load reports nothing refunded and each later one reports 400, so £14.15 shows that
  // opening the dialog loaded again.
  vi.mocked(requestAdjustments).mockResolvedValueOnce(answer(0)).mockResolvedValue(answer(400));
  renderUi(<RefundPanel order={{ id: 'o', orderNumber: '1' }} onUpdated={() => {}} />);
  // The button stays disabled until an answer has arrived, so the click has to wait for this.
  await screen.findByText('£18.15');
  fireEvent.click(screen.getByLabelText('Create refund', { selector: '[role=button], button' }));
  // The amount stands in both the panel and the dialog's form, hence the query for several.
  expect(await screen.findAllByText('£14.15')).not.toEqual([]);
});
