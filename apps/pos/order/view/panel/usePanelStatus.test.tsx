// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createStore } from '@/lib/store';
import type { DeskState } from '../../data/desk/deskState';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { usePanelStatus } from './usePanelStatus';

const openingDesk = () =>
  ({
    state: createStore({
      isActive: true,
      order: { tab: {}, lines: [] },
      lease: { state: 'checking' },
    } as unknown as DeskState),
  }) as unknown as OrderDesk;

it('calls an order disconnected only if that one takes unusually long to open', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { result, rerender } = renderHook(({ desk }) => usePanelStatus(desk).leaseTrouble, {
    initialProps: { desk: openingDesk() },
  });
  const pass = (seconds: number) => act(() => vi.advanceTimersByTime(seconds * 1_000));
  for (let opened = 0; opened < 3; opened++) {
    pass(10);
    expect(result.current).toBeNull();
    rerender({ desk: openingDesk() });
  }
  pass(13);
  expect(result.current).toBe('connecting');
  rerender({ desk: openingDesk() });
  expect(result.current).toBeNull();
});
