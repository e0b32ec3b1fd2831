// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { givenUpChanges } from '@/app/backend/givenUpChanges';
import type { RealtimeWatchOptions } from '@/app/backend/watchRealtime';
import { deferred } from '@/lib/deferred';
import { sendOff } from '@/tabs/data/tabCalls';
import { clearNotices, noticeStore } from '@/ui/notices/showNotices';
import { isCheckoutOpen } from '../../data/openCheckouts';
import { announceLatePayment } from '../../data/paymentNotices';
import { PAYMENT_CALLS } from '../../data/posPayments';
import type { BillProblem } from '../../model/billProblem';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import type { ChargeScreenProps } from './chargeScreenProps';
import { useCharge } from './useCharge';

vi.mock('@/app/backend/watchRealtime', () => ({
  watchRealtime({ table, refresh }: RealtimeWatchOptions) {
    if (table === 'tabs') void refresh();
    return () => {};
  },
}));

vi.mock('../../data/otherTills', () => ({
  mayBePaidElsewhere: async (billId: string) => billId === 'lost elsewhere',
}));

const chargeOf = (billId: string, findProblem: () => BillProblem | null = () => null) =>
  ({
    tab: { tabNumber: 7, fulfillmentType: 'to_go' },
    visible: true,
    billSource: {
      billId,
      rows: [{ table: 'tabs', filter: '' }],
      findProblem: async () => findProblem(),
    },
    onCompleteCard: () => Promise.reject(new TypeError('Network request failed')),
  }) as unknown as ChargeScreenProps;

it('says before any money is taken that another till may have taken it', async () => {
  const { result } = renderHook(() => useCharge(chargeOf('lost elsewhere')));
  for (const method of ['Cash', 'Card'] as const) {
    await act(async () => result.current.choose(method));
    expect(result.current.error).toContain('may have been paid already');
  }
});

it.each([
  { method: 'Link Pay', ending: 'locked', notices: [] },
  { method: 'Card', ending: 'cancelled', notices: [] },
  { method: 'Card', ending: 'locked', notices: ['Payment not confirmed'] },
  { method: 'Card', ending: 'changed at another till', notices: ['Checkout stopped'] },
  { method: 'Cash', ending: 'cancelled', notices: [] },
  { method: 'Cash', ending: 'locked', notices: ['Payment not confirmed'] },
  { method: 'Cash', ending: 'hidden', notices: ['Payment not confirmed'] },
] as const)('says $notices of $method that was $ending', async ({ method, ending, notices }) => {
  onTestFinished(clearNotices);
  let problem: BillProblem | null = null;
  const { result, rerender, unmount } = renderHook(
    (visible) => useCharge({ ...chargeOf('a tab', () => problem), visible }),
    { initialProps: true },
  );
  await act(async () => result.current.choose(method));
  if (ending === 'cancelled') await act(async () => result.current.back());
  if (ending === 'changed at another till') {
    problem = 'changed';
    await act(async () => result.current.choose(method));
  }
  if (ending === 'hidden') rerender(false);
  else unmount();
  const told = noticeStore.get().filter(({ trouble }) => trouble === 'a tab');
  expect(told.flatMap(({ isUnseen, title }) => (isUnseen ? [] : [title]))).toEqual(notices);
});

it.each(['changed', 'paid'] as const)(
  'says that a bill was %s elsewhere until staff open the next checkout',
  async (news) => {
    onTestFinished(clearNotices);
    let problem: BillProblem | null = news;
    const { rerender } = renderHook(
      (visible) => useCharge({ ...chargeOf('a tab', () => problem), visible }),
      {
        initialProps: true,
      },
    );
    const told = () => noticeStore.get().map(({ title }) => title);
    await vi.waitFor(() => expect(told()).toEqual(['Checkout stopped']));
    rerender(false);
    expect(told()).toEqual(['Checkout stopped']);
    problem = null;
    rerender(true);
    expect(told()).toEqual([]);
  },
);

it('looks at the bill again when staff choose a method, even the same, after a payment that went unanswered', async () => {
  let problem: BillProblem | null = null;
  const { result } = renderHook(() => useCharge(chargeOf('a tab', () => problem)));
  const choose = () => act(async () => result.current.choose('Card'));

  await choose();
  await act(() => result.current.payCard());
  problem = 'paid';
  // Pressed again, it would show the confirmation of a payment that was made unheard.
  expect(result.current.stage.name).toBe('card');
  await act(async () => result.current.back());
  await choose();
  expect(result.current.stage.name).toBe('closing');
});

it('calls off cash that may still be recorded, as soon as staff go on to the card', async () => {
  const { result } = renderHook(() => useCharge(chargeOf('a tab')));
  let write = '';
  const unheard = sendOff(PAYMENT_CALLS.cash, ['a tab'], async (number) => {
    write = number['x-pos-write']!;
    throw new TypeError('Network request failed');
  });
  await expect(unheard).rejects.toThrow();
  await act(async () => result.current.choose('Cash'));
  expect(givenUpChanges()).toEqual({});
  await act(async () => result.current.choose('Card'));
  expect(givenUpChanges()).toEqual({ 'x-pos-given-up': write });
});

it.each([
  ['before staff choose a method again', 'Card'],
  ['after staff chose a method again', 'Card'],
  ['after its checkout has closed by itself', null],
] as const)('says once that a bill is paid, when news of its payment comes %s', async (when, method) => {
  onTestFinished(clearNotices);
  const { result, unmount } = renderHook(() => useCharge(chargeOf('a tab', () => 'paid')));
  if (when.startsWith('before')) announceLatePayment('It is paid.', '', 'a tab');
  await act(async () => method && result.current.choose(method));
  expect(result.current.stage.name).toBe('closing');
  if (when.startsWith('after')) announceLatePayment('It is paid.', '', 'a tab');
  unmount();
  expect(noticeStore.get()).toMatchObject([{ title: 'Payment went through' }]);
});

it.each([
  { answer: 'never comes', error: new TypeError('Network request failed'), notices: [] },
  { answer: 'is no', error: new Error('Not today.'), notices: ['Checkout stopped'] },
])('says $notices of an order left to "Pay later" whose answer $answer after a lock', async (lost) => {
  onTestFinished(clearNotices);
  const submission = deferred();
  const { result, unmount } = renderHook(() =>
    useCharge({ ...chargeOf('a tab'), onPayLater: () => submission.promise }),
  );
  await act(async () => result.current.choose('Pay later'));
  unmount();
  await act(async () => submission.reject(lost.error));
  expect(noticeStore.get().map(({ title }) => title)).toEqual(lost.notices);
});

it('lets no update restart the app before staff have closed the confirmation', async () => {
  const onCompleteCard = async () => ({}) as CheckoutPayment;
  const { result, rerender } = renderHook(
    (visible) => useCharge({ ...chargeOf('a tab'), onCompleteCard, visible }),
    { initialProps: true },
  );
  await act(async () => result.current.choose('Card'));
  await act(() => result.current.payCard());
  expect(result.current.stage.name).toBe('confirmation');
  expect(isCheckoutOpen()).toBe(true);
  rerender(false);
  expect(isCheckoutOpen()).toBe(false);
});
