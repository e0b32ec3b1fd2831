// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { expect, it, vi } from 'vitest';
import { createFloorPlan } from '@/floor/data/plan/floorPlan';
import { patchStore } from '@/lib/store';
import { type Till, TillContext } from '@/session/view/useTill';
import { watchNearbyBookings } from '../../data/watchNearbyBookings';
import { watchTableSessions } from '../../data/watchTableSessions';
import { useTableService } from './useTableService';

vi.mock('../../data/watchNearbyBookings', () => ({ watchNearbyBookings: vi.fn(() => () => {}) }));
vi.mock('../../data/watchTableSessions', () => ({ watchTableSessions: vi.fn(() => () => {}) }));

it('calls no table free before it knows where guests sit', () => {
  const till = { restaurant: { id: 'r1' }, register: {}, staff: {} } as Till;
  const wrapper = ({ children }: { children: ReactNode }) => (
    <TillContext value={till}>{children}</TillContext>
  );
  const plan = createFloorPlan('r1');
  const { result } = renderHook(() => useTableService(plan), { wrapper });
  const bookings = vi.mocked(watchNearbyBookings).mock.lastCall![1];
  const list = vi.mocked(watchTableSessions).mock.lastCall![1];

  act(() => patchStore(bookings, { data: { timezone: 'UTC', reservations: [] } }));
  act(() => patchStore(list, { error: 'Refresh timed out.' }));
  expect(result.current.availability).toMatchObject({ data: null, error: 'Refresh timed out.' });
  act(() => patchStore(list, { sessions: [], error: '' }));
  expect(result.current.availability.data).not.toBeNull();
});
