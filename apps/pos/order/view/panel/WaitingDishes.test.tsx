// @vitest-environment jsdom
import { act, screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { createStore } from '@/lib/store';
import { renderUi } from '@/ui/testing/renderUi';
import { INITIAL_FACTS } from '../../data/desk/deskState';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { addItemToTab } from '../../data/desk/orderEdits';
import { plainLine } from '../../model/orderLines';
import { WaitingDishes } from './WaitingDishes';

it('shows each dish from its tap on, though its order is still to open', () => {
  const state = createStore({ ...INITIAL_FACTS, comingOrder: { title: 'T4 #1', by: 'desk' } });
  const update = (change: object) => state.set({ ...state.get(), ...change });
  const desk = { state, update } as unknown as OrderDesk;
  renderUi(<WaitingDishes desk={desk} />);
  const tap = (title: string) =>
    act(() => void addItemToTab(desk, plainLine({ id: title, title, priceMinor: 850 }), { mergeable: true }));
  tap('Calamari');
  expect(screen.getByRole('status').textContent).toBe('Adding Calamari');
  tap('Burrata');
  tap('Calamari');
  expect(screen.getByRole('status').textContent).toBe('Adding 2x Calamari, Burrata');
  act(() => update({ waitingDishes: [] }));
  expect(screen.queryByRole('status')).toBeNull();
});
