// @vitest-environment jsdom
import { renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import { createStore } from '@/lib/store';
import type { ComingOrder, DeskState } from '../../data/desk/deskState';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { usePanelStatus } from './usePanelStatus';

it.each<[ComingOrder['by'], object]>([
  ['desk', { loading: 'desk', comingTitle: 'T4 #1' }],
  ['swipe', { loading: 'swipe', comingTitle: null }],
])(
  'never shows the last order for the one that the next dish goes to, but during a swipe (%s)',
  (by, shown) => {
    const comingOrder = { title: 'T4 #1', by };
    // It still waits for the desk to end its work.
    const state = {
      order: { tab: null },
      lease: { editable: true },
      loading: false,
      comingOrder,
    } as DeskState;
    const desk = { state: createStore(state) } as unknown as OrderDesk;
    expect(renderHook(() => usePanelStatus(desk)).result.current).toMatchObject(shown);
  },
);
