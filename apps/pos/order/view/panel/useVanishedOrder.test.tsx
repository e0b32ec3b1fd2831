// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { createStore } from '@/lib/store';
import type { DeskState } from '../../data/desk/deskState';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { leaveRemovedOrder } from '../../data/desk/switchingOrders';
import { useVanishedOrder } from './useVanishedOrder';

vi.mock('../../data/desk/switchingOrders', () => ({ leaveRemovedOrder: vi.fn() }));

it('leaves an order that was voided elsewhere, also while it is being read, but lets an action end first', () => {
  const state = createStore({ order: { tab: { id: 'a' } }, loading: true, busy: true } as DeskState);
  const desk = { state } as unknown as OrderDesk;
  renderHook(() => useVanishedOrder(desk, 'voided', true));
  expect(leaveRemovedOrder).not.toHaveBeenCalled();
  act(() => state.set({ ...state.get(), busy: false }));
  expect(leaveRemovedOrder).toHaveBeenCalledOnce();
});
