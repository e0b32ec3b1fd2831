import { expect, it } from 'vitest';
import { createStore, patchStore } from '@/lib/store';
import type { DeskState } from '../../data/desk/deskState';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { closeStaleDialogs, createOrderDialogs } from './orderDialogs';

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
