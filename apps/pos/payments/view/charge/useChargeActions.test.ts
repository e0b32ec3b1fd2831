// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import { clearNotices, noticeStore } from '@/ui/notices/showNotices';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import type { ChargeScreenProps } from './chargeScreenProps';
import { useChargeActions } from './useChargeActions';

const DAY_CLOSED = new Error('The register is closed.');
const PAID_ONLINE = new Error('The customer has already paid online. If the card was charged, refund it.');
/**
 * The only one of the three that counts as a connection error, so it leaves open whether the
 * payment was recorded.
 */
const NO_ANSWER = new TypeError('Network request failed');

// A row without `isLocked` gets its answer first and leaves afterwards; with it, the screen goes
// while the answer is pending. Refused cash shows the difference: nothing is told to staff who saw
// the refusal, but a notice is left for those who had gone.
it.each([
  { method: 'payCard', answer: null, told: [] },
  { method: 'payCard', answer: DAY_CLOSED, told: ['Payment of £8.50 not recorded'] },
  { method: 'payCard', answer: PAID_ONLINE, told: ['Payment of £8.50 not needed'] },
  // It may be in the books, which decide what staff are told.
  { method: 'payCard', answer: NO_ANSWER, told: [] },
  { method: 'payCash', answer: DAY_CLOSED, told: [] },
  { method: 'payCard', answer: null, isLocked: true, told: ['Payment went through'] },
  { method: 'payCash', answer: DAY_CLOSED, isLocked: true, told: ['Payment of £8.50 not recorded'] },
  { method: 'payLater', answer: DAY_CLOSED, isLocked: true, told: ['Order not submitted'] },
  { method: 'payLater', answer: NO_ANSWER, isLocked: true, told: [] },
] as const)(
  'tells $told of $method, answered with $answer, to staff who have left (before the answer: $isLocked)',
  async ({ method, answer, told, ...row }) => {
    // The notices are in a store that outlives the hook, so a row must not leave its own to the
    // next.
    onTestFinished(clearNotices);
    const onPaid = vi.fn();
    // Settled by hand, which lets the unmount fall between the request and its answer.
    const answering = deferred<CheckoutPayment>();
    const wait = () => answering.promise;
    const tab = { id: 'a tab', tabNumber: 7, fulfillmentType: 'to_go', currency: 'GBP' };
    // 850 minor units in GBP give the £8.50 in the expected titles.
    const props = {
      tab,
      totalAmountMinor: 850,
      onCompleteCard: wait,
      onCompleteCash: wait,
      onPayLater: wait,
    };
    const { result, unmount } = renderHook(() =>
      useChargeActions(props as unknown as ChargeScreenProps, onPaid),
    );
    const titles = () => noticeStore.get().map(({ title }) => title);
    await act(async () => {
      // Cash received and tip, which only `payCash` takes; the other two ignore them.
      const ended = result.current[method](1000, 0);
      if ('isLocked' in row) unmount();
      if (answer) answering.reject(answer);
      else answering.resolve({} as CheckoutPayment);
      // Resolves after the failure has been handled, so the checks below see the final state.
      await ended;
    });
    if (!('isLocked' in row)) {
      // The checkout shows the failure itself until it is left.
      expect([titles(), result.current.error !== '']).toEqual([[], answer !== null]);
      unmount();
    }
    expect(titles()).toEqual(told);
    // A payment recorded after the screen has gone is told by a notice, not through `onPaid`.
    expect(onPaid).toHaveBeenCalledTimes(answer || 'isLocked' in row ? 0 : 1);
  },
);

it('says nothing of a failed payment once another try has been recorded', async () => {
  // Rejects the first call and resolves the ones after it.
  const onCompleteCard = vi.fn(async () => ({}) as CheckoutPayment).mockRejectedValueOnce(NO_ANSWER);
  const props = { tab: { id: 'a tab' }, onCompleteCard } as unknown as ChargeScreenProps;
  const { result, unmount } = renderHook(() => useChargeActions(props, () => {}));
  await act(() => result.current.payCard());
  expect(result.current.isCardUnanswered).toBe(true);
  await act(() => result.current.payCard());
  unmount();
  // An unanswered try keeps no refusal, and a recorded payment clears any there was, so leaving
  // has nothing to announce.
  expect(noticeStore.get()).toEqual([]);
});
