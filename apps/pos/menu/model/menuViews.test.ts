import { expect, it } from 'vitest';
import { snapshotOf } from '../testing/menuFixtures';
import { buildConfigurableItems } from './buildConfigurableItems';
import { cardLabel } from './itemCardView';
import { menuScheduleLabel } from './menuScheduleLabel';
import type { MenuSnapshot } from './menuSnapshot';
import { getCategoryViews, getItemViews, getMenuViews, searchable } from './menuViews';

const categoriesOf = (snapshot: MenuSnapshot) => getCategoryViews(snapshot, getMenuViews(snapshot)[0]!);

it('falls back to the legacy categories only when the catalogue has no rows at all', () => {
  const snapshot = snapshotOf({ categories: ['B', 'A'].map((title) => ({ title, items: [] })) });
  const legacyMenuCategories = snapshot.catalogueCategories.map((row) => ({
    ...row,
    menu_id: 'Menu',
    position: 0,
  }));
  const hidden = snapshot.catalogueCategories.map((row) => ({ ...row, is_active: false }));
  const titles = (catalogueCategories: typeof hidden) =>
    categoriesOf({ ...snapshot, legacyMenuCategories, catalogueCategories }).map(({ title }) => title);

  expect(titles(snapshot.catalogueCategories)).toEqual(['B', 'A']);
  expect(titles(hidden)).toEqual([]);
  expect(titles([])).toEqual(['A', 'B']);
});

it('shows direct items, then subcategory items, each once and none that is disabled', () => {
  const snapshot = snapshotOf({
    variationGroups: { Size: { Large: 50, Small: -50 } },
    categories: [
      {
        title: 'Drinks',
        items: [
          { title: 'Tea', price: 200, status: 'out_of_stock' },
          { title: 'Gone', price: 1, status: 'disabled' },
          'Wine',
        ],
        subcategories: {
          Strong: [
            { title: 'Beer', price: 400, variations: [{ group: 'Size' }] },
            { title: 'Wine', price: 600 },
          ],
        },
      },
    ],
  });
  const items = getItemViews(snapshot, 'Drinks', buildConfigurableItems(snapshot));
  expect(items.map((item) => cardLabel({ ...item, lightBorder: 'light' }, 'GBP'))).toEqual([
    'Tea, £2.00, out of stock',
    'Wine, £6.00',
    'Beer, from £3.50',
  ]);
  expect(categoriesOf(snapshot)[0]?.itemCount).toBe(3);
});

it.each<[[number, string, string][], string]>([
  [[], 'All day'],
  [[[1, '09:00', '17:00']], 'Not scheduled today'],
  [
    [
      [7, '17:30:00', '00:30'],
      [7, '09:00', '12:15'],
      [7, '09:00', '12:15'],
    ],
    '9:00AM – 12:15PM · 5:30PM – 12:30AM',
  ],
])('labels the schedule %j on the restaurant’s Sunday', (rows, label) => {
  const schedules = rows.map(([day_of_week, start_time, end_time]) => ({
    menu_id: '',
    day_of_week,
    start_time,
    end_time,
  }));
  expect(menuScheduleLabel(schedules, 'America/New_York', new Date('2026-06-15T01:00:00Z'))).toBe(label);
});

it.each([
  ['Crème brûlée', 'creme BRU'],
  ['Shepherd’s pie', "shepherd's"],
  ['Jalapeño poppers', 'ñO POP'],
  ['Piña colada', 'na colada'],
])('%s is found by "%s"', (title, typed) => expect(searchable(title)).toContain(searchable(typed)));
