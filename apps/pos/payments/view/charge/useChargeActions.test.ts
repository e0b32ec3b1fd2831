// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import { noticeStore } from '@/ui/notices/showNotices';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import type { ChargeScreenProps } from './chargeScreenProps';
import { useChargeActions } from './useChargeActions';

it('tells what became of a payment in a notice, once a lock has taken its screen away', async () => {
  const onPaid = vi.fn();
  async function payByCard(isLocked: boolean, problem?: Error, billName?: string) {
    const answer = deferred<CheckoutPayment>();
    const tab = { tabNumber: 7, fulfillmentType: 'to_go' };
    const billSource = { billId: 'a tab', billName };
    const props = { tab, billSource, onCompleteCard: () => answer.promise } as unknown as ChargeScreenProps;
    const { result, unmount } = renderHook(() => useChargeActions(props, onPaid));
    await act(async () => {
      const paid = result.current.payCard();
      if (isLocked) unmount();
      if (problem) answer.reject(problem);
      else answer.resolve({} as CheckoutPayment);
      await paid;
    });
    return result.current.error;
  }

  const refusal = new Error('The register is closed.');
  expect(await payByCard(false, refusal)).toBe(refusal.message);
  await payByCard(false);
  expect(onPaid).toHaveBeenCalledOnce();
  expect(noticeStore.get()).toEqual([]);

  await payByCard(true, refusal);
  await payByCard(true, undefined, 'T4');
  expect(noticeStore.get().map(({ message }) => message)).toEqual([
    expect.stringContaining(`Takeaway #7: ${refusal.message}`),
    expect.stringContaining('T4 is paid.'),
  ]);
});
