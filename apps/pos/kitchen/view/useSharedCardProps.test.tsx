// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { expect, it, vi } from 'vitest';
import { type Till, TillContext } from '@/app/session/view/useTill';
import { fakeFrames } from '@/ui/testing/frames';
import type { KitchenOrder } from '../model/kitchenOrders';
import { useSharedCardProps } from './useSharedCardProps';

vi.mock('../data/printKitchenTicket', () => ({ printKitchenTicket: () => new Promise(() => {}) }));

it('gives the print buttons back when a printer has stopped answering', async () => {
  const wait = fakeFrames();
  const till = { restaurant: { id: 'here' }, staff: {} } as Till;
  const wrapper = ({ children }: { children: ReactNode }) => (
    <TillContext value={till}>{children}</TillContext>
  );
  const { result } = renderHook(() => useSharedCardProps(null, vi.fn(), vi.fn()), { wrapper });
  act(() => void result.current.actions?.print({ id: 'soup' } as KitchenOrder));
  expect(result.current.printingId).toBe('soup');
  await wait(31_000);
  expect(result.current.printingId).toBeNull();
});
