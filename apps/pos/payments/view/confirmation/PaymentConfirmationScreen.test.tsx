// @vitest-environment jsdom
import { screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { fakeFrames } from '@/ui/testing/frames';
import { renderUi } from '@/ui/testing/renderUi';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { PaymentConfirmationScreen } from './PaymentConfirmationScreen';

it('can be closed once staff can see it, and not by one who taps on as a slow answer brings it', async () => {
  // Time moves only through `wait`, so the waits below add up from the first render.
  const wait = fakeFrames();
  const payment = { totalAmountMinor: 850, currency: 'GBP', completedAt: '2026-06-12T12:30:00Z' };
  renderUi(
    <PaymentConfirmationScreen payment={payment as CheckoutPayment} taxLabel="Tax" onDone={vi.fn()} />,
  );
  // The style is set on the wrapper around the button, which inherits it.
  const takesTaps = () =>
    getComputedStyle(screen.getByRole('button', { name: 'Done' })).pointerEvents !== 'none';
  // Short of the 400 ms for which the actions ignore taps.
  await wait(300);
  expect(takesTaps()).toBe(false);
  // 300 + 200 = 500 ms, past that limit.
  await wait(200);
  expect(takesTaps()).toBe(true);
});
