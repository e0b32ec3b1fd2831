import { expect, test } from 'vitest';
import type { KitchenOrderRow } from '@/tabs/model/kitchenFeed';
import { eligible, mergeDetails, mergeIndex, patchFeed } from './feedUpdates';

const feedOf = (...orders: KitchenOrderRow[]) => ({ orders, variations: [], groups: [] });
const row = (id: string, updated_at: string, more = {}) => ({ id, status: 'accepted', updated_at, ...more });
const settled = { pendingIds: new Set<string>(), dueIds: new Set<string>() };
const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
const owing = { payment_status: 'not_paid', fulfillment_snapshot: { pay_later: true } };

test.each([
  [{ status: 'declined' }, false],
  [{ kds_completed_at: hoursAgo(23) }, true],
  [{ kds_completed_at: hoursAgo(25) }, false],
  [{ kds_completed_at: hoursAgo(25), ...owing }, true],
  [{ kds_completed_at: hoursAgo(1), status: 'pending' }, false],
  [{ kds_completed_at: hoursAgo(-1), status: 'pending' }, true],
  [{ kds_completed_at: 'soon' }, false],
])('%j belongs on the display: %s', (columns, belongs) => {
  expect(eligible(row('a', '1', columns))).toBe(belongs);
});

test('the index keeps held details, marks stale ones, and drops what it does not list unless that is due', () => {
  const same = row('same', '1', { order_items: [{}] });
  const reopened = row('reopened', '1', { order_items: [{}], kds_completed_at: hoursAgo(1) });
  const held = feedOf(same, reopened, row('gone', '1'), row('due', '1'));
  const summary = { kds_summary: true, kds_completed_at: null };
  const index = feedOf(row('same', '1', summary), row('reopened', '2', summary), row('new', '2', summary));

  const { orders } = mergeIndex(held, index, { ...settled, dueIds: new Set(['due']) });
  expect(orders.map(({ id }) => id)).toEqual(['same', 'reopened', 'new', 'due']);
  expect(orders[0]).toBe(same);
  expect(orders[1]).toMatchObject({ order_items: [{}], kds_needs_details: true, kds_completed_at: null });
});

test('complete rows replace held ones, but never a newer or an optimistic one', () => {
  const held = feedOf(
    row('old', '1'),
    row('newer', '3'),
    row('acting', '1', { kds_pending: true }),
    row('deleted', '1'),
  );
  const answer = feedOf(...['old', 'newer', 'acting', 'new'].map((id) => row(id, '2')));
  const asked = new Set(['old', 'newer', 'acting', 'deleted', 'new']);
  const { orders } = mergeDetails(held, answer, asked, { ...settled, pendingIds: new Set(['acting']) });
  expect(orders.map(({ id, updated_at }) => `${id} ${updated_at}`)).toEqual([
    'old 2',
    'newer 3',
    'acting 1',
    'new 2',
  ]);
});

test('a change event shows at once, but leaves the revision of the items held', () => {
  const held = feedOf(row('a', '2', { kds_revision: 1 }));
  expect(patchFeed(held, row('a', '1', { kds_revision: 1 }))).toBe(held);
  expect(patchFeed(held, row('a', '3', { kds_revision: 2 })).orders).toEqual([
    row('a', '3', { kds_revision: 1, kds_needs_details: true }),
  ]);
  expect(patchFeed(held, row('a', '3', { kds_revision: 1, status: 'declined' })).orders).toEqual([]);
  const index = feedOf(row('a', '2', { kds_summary: true, kds_completed_at: hoursAgo(1) }));
  expect(patchFeed(index, row('a', '3', { kds_completed_at: null }))).toBe(index);
});
