// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import { noticeStore } from '@/ui/notices/showNotices';
import { openCheckouts } from '../../data/openCheckouts';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import type { ChargeScreenProps } from './chargeScreenProps';
import { useCharge } from './useCharge';

/**
 * Fills in only what these tests touch, and the cast covers the rest. The tab's id is also the key
 * by which the first test looks for notices.
 */
const PROPS = {
  tab: { id: 'a tab', tabNumber: 7, fulfillmentType: 'to_go' },
  visible: true,
  onCompleteCard: async () => ({}) as CheckoutPayment,
} as unknown as ChargeScreenProps;

it.each(['Cash', 'Card', 'Link Pay'] as const)(
  'says nothing of "%s" that was only pressed before a lock',
  async (method) => {
    const { result, unmount } = renderHook(() => useCharge(PROPS));
    await act(async () => result.current.choose(method));
    // Unmounting plays the lock, which takes the screen away.
    unmount();
    expect(noticeStore.get().filter(({ key }) => key === 'a tab')).toEqual([]);
  },
);

it('lets no update restart the app before staff have closed the confirmation', async () => {
  // Only `visible` changes between the renders, so hiding the screen is what has to release the
  // checkout.
  const { result, rerender } = renderHook((visible) => useCharge({ ...PROPS, visible }), {
    initialProps: true,
  });
  await act(async () => result.current.choose('Card'));
  await act(() => result.current.payCard());
  expect(result.current.stage.name).toBe('confirmation');
  // Still counted although the payment is done: the count follows visibility, not the stage.
  expect(openCheckouts.get()).toBe(1);
  rerender(false);
  expect(openCheckouts.get()).toBe(0);
});
