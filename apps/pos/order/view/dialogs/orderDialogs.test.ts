import { expect, it } from 'vitest';
import { createStore, patchStore } from '@/lib/store';
import { plainLine, snapshotOf } from '@/menu/testing/menuFixtures';
import type { DeskState } from '../../data/desk/deskState';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { closeStaleDialogs, createOrderDialogs, editTabItem } from './orderDialogs';

it.each([
  { when: 'one renewal of the lease goes unanswered', lease: { state: 'error' }, stays: true },
  { when: 'another device has the order', lease: { state: 'taken' }, stays: false },
  { when: 'the order has ended', lease: { state: 'lost' }, stays: false },
])('a delivery address that staff are typing stays when $when: $stays', ({ lease, stays }) => {
  const order = { tab: { id: 't1' }, lines: [] };
  const state = createStore({ order, lease: { editable: true }, busy: false } as unknown as DeskState);
  const dialogs = createOrderDialogs();
  closeStaleDialogs({ state } as unknown as OrderDesk, dialogs);
  dialogs.set({ kind: 'delivery' });
  patchStore(state, { lease: { editable: false, ...lease } as DeskState['lease'] });
  expect(dialogs.get() !== null).toBe(stays);
});

it('offers the quantity of a dish that has left the menu', () => {
  const desk = { state: createStore({ menu: snapshotOf() }), update: () => {} } as unknown as OrderDesk;
  const dialogs = createOrderDialogs();
  editTabItem(desk, dialogs, plainLine('a', 'soup', 650, 3));
  expect(dialogs.get()).toEqual({ kind: 'quantity', lineId: 'a' });
});
