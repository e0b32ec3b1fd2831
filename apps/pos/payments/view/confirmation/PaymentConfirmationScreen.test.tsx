// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { TouchGate } from '@/platform/TouchGate';
import { tapGuard } from '@/ui/taps/tapGuard';
import { renderUi } from '@/ui/testing/renderUi';
import { touch } from '@/ui/testing/touch';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import { PaymentConfirmationScreen } from './PaymentConfirmationScreen';

it('stays for staff to read the change, though they tap on as a slow answer brings it', () => {
  const onDone = vi.fn();
  const payment = { totalAmountMinor: 850, currency: 'GBP', completedAt: '2026-06-12T12:30:00Z' };
  renderUi(
    <TouchGate judge={tapGuard}>
      <PaymentConfirmationScreen payment={payment as CheckoutPayment} taxLabel="Tax" onDone={onDone} />
    </TouchGate>,
  );
  touch('Done');
  expect(onDone).not.toHaveBeenCalled();
});
