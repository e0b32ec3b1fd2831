import { expect, test, vi } from 'vitest';
import { defaultDevice } from '@/platform/testing/testDevice';
import type { CheckoutPayment } from '../model/checkoutPayment';
import { printAfterPaint } from './paymentPrints';

// Android draws nothing, and fires no timer, while the app is in the background.
vi.mock('@/platform/afterPaint', () => ({ afterPaint: () => new Promise(() => {}) }));

test('a payment that is answered after the tablet was put away prints all the same', async () => {
  defaultDevice.setAppState('background');
  const discharge = vi.fn(async () => '');
  await printAfterPaint({} as CheckoutPayment, discharge);
  expect(discharge).toHaveBeenCalledOnce();
});
