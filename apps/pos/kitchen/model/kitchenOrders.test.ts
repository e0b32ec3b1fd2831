/*
 * Checks the way from raw feed rows to what the kitchen's cards read: projection into orders, the
 * merging of a fresh feed into the one held, all-day counts and prep deadlines. Cases about a
 * single row go through `view`, which wraps the row in a feed and projects it at the fixed `NOW`.
 * The identity checks with `toBe` matter as much as the values, since an unchanged object is what
 * keeps a card from being redrawn.
 */
import { describe, expect, test } from 'vitest';
import type { KitchenFeed, KitchenOrderRow } from '@/tabs/model/kitchenFeed';
import type { Tab } from '@/tabs/model/tab';
import type { TabDraft } from '@/tabs/model/tabDraft';
import { draftOrderRow } from './draftOrders';
import { allDay } from './kitchenFilters';
import { createKitchenOrderProjector, kitchenOrders } from './kitchenOrders';
import { mergeKitchenFeed } from './mergeKitchenFeed';
import { prepByLabel, prepCountdown, prepDeadline } from './prepTimes';

const NOW = Date.parse('2026-06-02T12:00:00Z');
const variations = [{ id: 'large', title: 'Large' }];
const feedOf = (...orders: KitchenOrderRow[]): KitchenFeed => ({ orders, variations, groups: [] });
const view = (row: KitchenOrderRow) => kitchenOrders(feedOf(row), NOW)[0]!;
/**
 * Depth becomes leading ">" signs, so one list of strings checks the text, the order and the
 * nesting together.
 */
const details = (configuration_snapshot: object) =>
  view({ order_items: [{ configuration_snapshot }] }).items[0]!.details.map(
    (row) => `${'>'.repeat(row.depth)}${row.text}`,
  );

// A session number of 0 does not count, so 17 is taken; the text '3' does not count either, and
// 'A12' is not all digits, which leaves the dash. A missing `kds_completed_at` lets the status
// decide, while an explicit null keeps even a delivered order open.
test.each([
  [{ session_ticket_number: 0, daily_order_number: 17 }, { number: '17' }],
  [{ session_ticket_number: '3', order_number: 'A12' }, { number: '—' }],
  [{ status: 'delivered' }, { completed: true }],
  [{ status: 'delivered', kds_completed_at: null }, { completed: false }],
  [{ kds_completed_at: '2026-06-02T11:00:00Z', kds_pending: true }, { completed: false }],
  [{ payment_status: 'not_paid', fulfillment_snapshot: { pay_later: true } }, { unpaid: true }],
  [
    { order_items: 'none', kds_revision: 'x' },
    { items: [], revision: 0 },
  ],
  [
    {
      order_items: [
        {
          id: 'line',
          source_item_id: 'soup',
          title_snapshot: 'Soup',
          quantity: 2,
          total_minor: 900,
          kds_status: 'ready',
          configuration_snapshot: {
            expedited: true,
            prepTimeMinutes: 0,
            tweaks: [{ text: 'No salt' }],
            note: 'Hot',
          },
        },
      ],
    },
    {
      items: [
        {
          id: 'line',
          key: 'soup',
          title: 'Soup',
          quantity: 2,
          totalMinor: 900,
          prepStatus: 'ready',
          urgent: true,
          prepTimeMinutes: 0,
          details: [{ text: 'No salt' }, { text: 'Hot' }],
        },
      ],
    },
  ],
])('the row %j reads as %j', (row, expected) => {
  // Only the fields named in a case are compared, but lists must agree in length.
  expect(view(row)).toMatchObject(expected);
});

test('options of a group share a line until a nested item comes between them', () => {
  const sauce = (modifierTitle: string, more = {}) => ({
    groupId: 's',
    groupTitle: 'Sauce',
    modifierTitle,
    ...more,
  });
  // "Dip" has a nested item, so it closes the shared line and gets its own, with the note one
  // level deeper. "Hot" opts out of the keywords and therefore appears without its group title.
  expect(
    details({
      variations: [{ variationId: 'large' }, { variationId: 'gone' }],
      modifiers: [
        sauce('Mild'),
        sauce('Garlic', { quantity: 2 }),
        sauce('Dip', { nestedItem: { note: 'Warm' } }),
        sauce('Hot', { includeKeywordsInPrep: false }),
      ],
    }),
  ).toEqual(['Large', 'Unknown option', 'Sauce: Mild, Garlic × 2', 'Sauce: Dip', '>Warm', 'Hot']);
});

test('a row keeps its view until its completion time passes', () => {
  const project = createKitchenOrderProjector();
  const feed = feedOf({ id: 'a', kds_completed_at: new Date(NOW + 3000).toISOString() });
  const [first] = project(feed, NOW);
  // One second on, the completion time is still two seconds ahead, so the very same object must
  // come back.
  expect(project(feed, NOW + 1000)[0]).toBe(first);
  const [later] = project(feed, NOW + 3000);
  expect([first!.completed, later!.completed]).toEqual([false, true]);
  // Only the completed flag differs, so the new view shares its item list with the old one.
  expect(later!.items).toBe(first!.items);
});

describe('merging feeds', () => {
  test('an identical feed changes nothing', () => {
    const previous = feedOf({ id: 'a', kds_revision: 1 });
    // The clone has equal content but new identities, so this passes only if the merge hands back
    // the previous feed itself.
    expect(mergeKitchenFeed(previous, structuredClone(previous))).toBe(previous);
  });

  test('later revisions and rows with queued actions stay; a stale pending mark gives way', () => {
    const [newer, queued, stale] = [
      { id: 'a', kds_revision: 3 },
      { id: 'b', kds_pending: true },
      { id: 'c', kds_pending: true, kds_revision: 9 },
    ];
    const next = feedOf({ id: 'a', kds_revision: 2 }, { id: 'c', kds_revision: 1 });
    // Only "b" counts as queued here. So "c" gives way to revision 1 despite its own 9, "a" stays
    // because 3 is later than 2, and "b", which the fresh feed lacks, goes to the end.
    const merged = mergeKitchenFeed(feedOf(newer, queued, stale), next, new Set(['b']));
    expect(merged.orders).toEqual([newer, next.orders[1], queued]);
  });
});

test('drafts of different tables have different titles', () => {
  const draft = { fulfillmentType: 'dine_in', items: [], note: '' } as unknown as TabDraft;
  const titles = ['T4', 'T5'].map((displayName) => {
    const tab = { displayName, fulfillmentType: 'dine_in', sessionTicketNumber: 1 } as Tab;
    return view(draftOrderRow({ tab, draft })).ticketTitle;
  });
  expect(titles).toEqual(['T4 #1', 'T5 #1']);
});

test('all-day counts leave out what is ready, completed or for another day', () => {
  // There is no source id, so the title serves as the key and soups of different orders add up.
  const item = (title_snapshot: string, quantity: number, kds_status = '') => ({
    title_snapshot,
    quantity,
    kds_status,
  });
  const orders = kitchenOrders(
    feedOf(
      { order_items: [item('Soup', 1), item('Pie', 2), item('Tea', 5, 'ready')] },
      { order_items: [item('Soup', 1)] },
      { order_items: [item('Soup', 9)], status: 'delivered' },
      { order_items: [item('Soup', 20)], scheduled_for: new Date(Date.now() + 86_400_000).toISOString() },
    ),
  );
  // Soup is 1 + 1, which ties with the two pies, and the alphabet puts Pie first. The 20 soups are
  // due in 24 hours, beyond the 12 that count as today.
  expect(allDay(orders).map(({ title, quantity }) => `${quantity} ${title}`)).toEqual(['2 Pie', '2 Soup']);
});

test('deadlines follow the slowest item and name another day', () => {
  const order_items = [5, 20].map((prepTimeMinutes) => ({ configuration_snapshot: { prepTimeMinutes } }));
  // Placed at 22:30 UTC plus 20 minutes gives 22:50 UTC, which is 23:50 in London's summer time.
  const deadline = prepDeadline(view({ placed_at: '2026-06-01T22:30:00Z', order_items }))!;
  expect(prepByLabel(deadline, NOW, 'Europe/London')).toBe('Prep by Jun 1 11:50 PM');
  expect(prepByLabel(deadline, deadline, 'Europe/London')).toBe('Prep by 11:50 PM');
  expect(prepByLabel(deadline, deadline - 86_400_000, 'Europe/London')).toBe('Prep by Jun 1 11:50 PM');
  // A zone that does not exist gives the UTC time instead of an error.
  expect(prepByLabel(deadline, deadline, 'Nowhere/Special')).toBe('Prep by 10:50 PM');
  // 3725 seconds are 1 hour, 2 minutes and 5 seconds; the hour appears only from 60 minutes on.
  expect([-5, 59, 61, 3725].map((s) => prepCountdown(s * 1000, 0))).toEqual([
    '0:00',
    '0:59',
    '1:01',
    '1:02:05',
  ]);
});
