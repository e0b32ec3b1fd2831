// @vitest-environment jsdom
import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import type { RealtimeWatchOptions } from '@/app/backend/watchRealtime';
import { deferred } from '@/lib/deferred';
import { noticeStore } from '@/ui/notices/showNotices';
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

vi.mock('../../data/lostPayments', () => ({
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
  }) as unknown as ChargeScreenProps;

it('says before any money is taken that another till may have taken it', async () => {
  const { result } = renderHook(() => useCharge(chargeOf('lost elsewhere')));
  for (const method of ['Cash', 'Card'] as const) {
    await act(async () => result.current.choose(method));
    expect(result.current.error).toContain('may have been paid already');
  }
});

it('tells of a card that may have been charged when a lock takes its dialog away, and of nothing else', async () => {
  for (const method of ['Link Pay', 'Card'] as const) {
    const { result, unmount } = renderHook(() => useCharge(chargeOf('a tab')));
    await act(async () => result.current.choose(method));
    unmount();
    const told = noticeStore.get().filter(({ trouble }) => trouble === 'a tab');
    expect(told.map(({ title }) => title)).toEqual(method === 'Card' ? ['Card payment not confirmed'] : []);
  }
});

const confirmed = async () => ({}) as CheckoutPayment;
const refused = () =>
  new Promise<never>((_, reject) => setTimeout(reject, 0, new Error('It was paid at another register.')));

it.each([
  { payer: 'it', repeat: confirmed, end: 'confirmation' },
  { payer: 'another till', repeat: refused, end: 'closing' },
  { payer: 'it, when the customer may have paid once more', again: true, repeat: confirmed, end: 'closing' },
])('ends after an unanswered payment once the bill was paid by $payer', async ({ repeat, again, end }) => {
  let problem: BillProblem | null = null;
  const lost = deferred<CheckoutPayment>();
  const onCompleteCard = vi.fn(repeat).mockReturnValueOnce(lost.promise);
  const charge = { ...chargeOf('a tab', () => problem), onCompleteCard };
  const { result } = renderHook(() => useCharge(charge));
  const choose = () => act(async () => result.current.choose('Card'));

  await choose();
  await act(async () => void result.current.payCard());
  if (!again) problem = 'paid';
  await act(async () => lost.reject(new TypeError('Network request failed')));
  problem = 'paid';
  if (again) await choose();
  await waitFor(() => expect(result.current.stage.name).toBe(end));
});
