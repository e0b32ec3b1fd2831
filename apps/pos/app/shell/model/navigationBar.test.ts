import { expect, it } from 'vitest';
import { highlightLeft, tabLeft, tabStrip } from './navigationGeometry';
import { shortName, userBadgeOf } from './userBadge';

const TABS = [151, 135, 151, 124, 151].map((selectedWidth, index) => ({ index, selectedWidth }));
const SETTINGS = { index: 5, selectedWidth: 116 };
const BAR = { menuLeft: 300, rowWidth: 1280 };
const selecting = (index: number) => [0, 1, 2, 3, 4, 5].map((each) => Number(each === index));
const startsOf = (tabs: typeof TABS, selected: number) =>
  tabs.map((_, position) => tabLeft(tabStrip(tabs, BAR.rowWidth), position, selecting(selected)));

it('shares the width that the selected tab leaves among the gaps', () => {
  expect([tabStrip(TABS, 1280).width, tabStrip(TABS.slice(2), 1280).width]).toEqual([571, 361]);
  expect(startsOf(TABS, 0)).toEqual([0, 211, 316, 421, 526]);
  expect(startsOf(TABS, SETTINGS.index)).toEqual([0, 131.5, 263, 394.5, 526]);
});

it.each([600, 700, 800])('keeps the tabs clear of the selected settings entry in a window of %i', (width) => {
  const stripEnd = (width + tabStrip(TABS, width).width) / 2;
  expect(stripEnd).toBeLessThanOrEqual(width - 16 - SETTINGS.selectedWidth);
});

it('rests the highlight exactly on the selected entry', () => {
  for (const tabs of [TABS, TABS.filter(({ index }) => index !== 1 && index !== 2)]) {
    for (const [position, { index }] of tabs.entries()) {
      const start = BAR.menuLeft + startsOf(tabs, index)[position]!;
      expect(highlightLeft(tabStrip(tabs, BAR.rowWidth), SETTINGS, selecting(index), BAR)).toBeCloseTo(start);
    }
  }
  expect(highlightLeft(tabStrip(TABS, BAR.rowWidth), SETTINGS, selecting(5), BAR)).toBe(1280 - 16 - 116);
});

it.each([
  ['Maya', 'M', 'Maya'],
  ['  ana  maria   lopez ', 'AM', 'ana L.'],
  [' ', '', ''],
])('shows %j as %j and %j', (name, initials, short) => {
  expect([userBadgeOf({ role: 'owner' }, name).initials, shortName(name)]).toEqual([initials, short]);
});
