import { expect, test, vi } from 'vitest';
import { defaultDevice } from '@/platform/testing/testDevice';
import type { CheckoutPayment } from '../model/checkoutPayment';
import { printAfterPaint } from './paymentPrints';

// Android draws nothing, and fires no timer, while the app is in the background.
vi.mock('@/platform/afterPaint', () => ({ afterPaint: () => new Promise(() => {}) }));

test.each(['before', 'just after'])(
  'a payment prints all the same when the tablet is put away %s its answer',
  async (moment) => {
    defaultDevice.setAppState(moment === 'before' ? 'background' : 'active');
    const discharge = vi.fn(async () => '');
    void printAfterPaint({} as CheckoutPayment, discharge);
    defaultDevice.setAppState('background');
    await vi.waitFor(() => expect(discharge).toHaveBeenCalledOnce());
  },
);
