// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { renderUi } from '@/ui/testing/renderUi';
import { CardPaymentModal } from './PaymentMethodModals';
import type { Charge } from './useCharge';

// Pins down how long "Continue" ignores presses after it has come up: one at 1,100 ms must do
// nothing, one at 1,200 ms must count.
it('records no card payment for a tap that was meant for what "Continue" has come up over', () => {
  // Faked before the render, so that timers started by the modal run on the same clock.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const payCard = vi.fn();
  renderUi(<CardPaymentModal charge={{ payCard, error: '' } as unknown as Charge} />);
  // Looks the button up afresh on each press, in case it was drawn again in between.
  const press = () => fireEvent.click(screen.getByRole('button', { name: 'Continue' }));
  act(() => void vi.advanceTimersByTime(1_100));
  press();
  expect(payCard).not.toHaveBeenCalled();
  act(() => void vi.advanceTimersByTime(100));
  press();
  expect(payCard).toHaveBeenCalledOnce();
});
