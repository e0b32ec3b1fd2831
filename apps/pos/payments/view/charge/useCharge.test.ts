// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import type { RealtimeWatchOptions } from '@/app/backend/watchRealtime';
import type { BillProblem } from '../../model/billProblem';
import type { ChargeScreenProps } from './chargeScreenProps';
import { useCharge } from './useCharge';

vi.mock('@/app/backend/watchRealtime', () => ({
  watchRealtime({ table, refresh }: RealtimeWatchOptions) {
    if (table === 'tabs') void refresh();
    return () => {};
  },
}));

const billSource = (findProblem: () => BillProblem | null, mayBePaid = false) => ({
  rows: [{ table: 'tabs' as const, filter: '' }],
  findProblem: async () => findProblem(),
  mayBePaid: async () => mayBePaid,
});

it('says before any money is taken that another till may have taken it', async () => {
  const tab = { tabNumber: 7, fulfillmentType: 'to_go' };
  const props = { tab, visible: true, billSource: billSource(() => null, true) };
  const { result } = renderHook(() => useCharge(props as unknown as ChargeScreenProps));
  for (const method of ['Cash', 'Card'] as const) {
    await act(async () => result.current.choose(method));
    expect(result.current.error).toContain('may have been paid already');
  }
});

it('looks at the bill again when staff choose another method after a payment that went unanswered', async () => {
  let problem: BillProblem | null = null;
  const props = {
    tab: { tabNumber: 7, fulfillmentType: 'to_go' },
    visible: true,
    billSource: billSource(() => problem),
    onCompleteCard: () => Promise.reject(new TypeError('Network request failed')),
  } as unknown as ChargeScreenProps;
  const { result } = renderHook(() => useCharge(props));
  const choose = (method: 'Card' | 'Link Pay') => act(async () => result.current.choose(method));

  await choose('Card');
  await act(() => result.current.payCard());
  problem = 'paid';
  await act(async () => result.current.back());
  // The same again shows the confirmation of a payment that was made unheard.
  await choose('Card');
  expect(result.current.stage.name).toBe('card');
  await act(async () => result.current.back());
  await choose('Link Pay');
  expect(result.current.stage.name).toBe('closing');
});
