import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { sumBy } from '@/lib/collections';
import { packCards } from '../cardGridLayout';
import { calculateGridMetrics } from '../gridMetrics';
import { parseItemEdit } from '../itemEdit';
import {
  type EdgeLock,
  edgeLockAfter,
  nearestSlotIndex,
  orderOf,
  reorderPagedGridInsert,
} from './dragReorder';
import { quickLayout, quickLayouts } from './quickLayout';

const idsOf = (count: number) => Array.from({ length: count }, (_, index) => `item-${index}`);

describe('a quick layout', () => {
  it.each(quickLayouts)('in $label moves the cards and covers whole pages with them', ({ value }) => {
    const cells = fc.integer({ min: 3, max: 7 });
    fc.assert(
      fc.property(fc.integer({ min: 2, max: 60 }), cells, cells, (count, columns, rows) => {
        const ids = idsOf(count);
        const { order, sizes } = quickLayout(ids, value, columns, rows);
        expect(order).not.toEqual(ids);
        expect([...order].sort()).toEqual([...ids].sort());
        expect(sumBy(order, (id) => sizes[id]!.widthSpan * sizes[id]!.heightSpan) % (columns * rows)).toBe(0);
      }),
    );
  });

  it.each([
    ['mosaic', 3, 3, '1x2 2x2 3x1'],
    ['mosaic', 2, 4, '2x3 2x3'],
    ['sections', 7, 4, '1x1 1x1 1x1 1x1 1x2 1x2 2x2'],
    ['bricks', 1, 2, '3x3'],
    ['random', 0, 3, ''],
  ] as const)('in %s cuts %d cards from %d columns of 3', (style, count, columns, expected) => {
    const sizes = Object.values(quickLayout(idsOf(count), style, columns, 3).sizes);
    expect(
      sizes
        .map((size) => `${size.widthSpan}x${size.heightSpan}`)
        .sort()
        .join(' '),
    ).toBe(expected);
  });
});

describe('a drag', () => {
  const grid = calculateGridMetrics(600, 420);
  const { positions } = packCards(
    idsOf(12).map((id) => ({ id })),
    3,
    3,
    grid.cardWidth,
    grid.cardHeight,
    420,
  );

  it('lands among the cards of the page in view, however near another page is', () => {
    const justAboveSecondPage = { x: 0, y: 300 };
    expect(nearestSlotIndex(positions, justAboveSecondPage, 0, grid)).toBe(6);
    const target = nearestSlotIndex(positions, justAboveSecondPage, 420, grid)!;
    expect(orderOf(reorderPagedGridInsert(positions, 'item-0', target, grid)).indexOf('item-0')).toBe(9);
  });

  const down: EdgeLock = { direction: 1, page: 0 };
  it.each<[string, EdgeLock, number, number, number, EdgeLock | 'held']>([
    ['turns the page at the bottom edge', null, 2, 280, 0, down],
    ['turns it once', down, 2, 280, 0, 'held'],
    ['turns the next once that one shows', down, 2, 280, 1, { direction: 1, page: 1 }],
    ['turns none while the finger is still', down, 0, 280, 1, null],
    ['lets go when the finger retreats', down, -2, 280, 0, null],
    ['stops at the last page', null, 2, 280, 2, null],
    ['stops at the first', null, -2, 0, 0, null],
  ])('%s', (_, lock, movementY, top, page, expected) => {
    const next = edgeLockAfter(lock, { movementY, top, page, pageCount: 3 }, grid);
    expect(next !== null && next === lock ? 'held' : next).toEqual(expected);
  });
});

describe('a typed price', () => {
  it.each([
    ['12', '1200'],
    ['12,5', '1250'],
    [' 1.15 ', '115'],
    ['0', '0'],
    ['21474836.47', '2147483647'],
  ])('"%s" is sent as %s', (typed, sent) => expect(parseItemEdit('price', typed)).toBe(sent));

  it.each(['1.234', '-1', '1 000', '£4', '1,2,3', '21474836.48'])('"%s" is refused', (typed) => {
    expect(() => parseItemEdit('price', typed)).toThrow(/^Enter a (valid|smaller) price/);
  });
});
