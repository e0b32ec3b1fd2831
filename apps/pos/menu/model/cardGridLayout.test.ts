import fc from 'fast-check';
import { expect, it } from 'vitest';
import { cardPageCount, cardSpan, packCards, visibleCardIds } from './cardGridLayout';
import { calculateGridMetrics } from './gridMetrics';

const cardsOf = (sizes: number[][]) =>
  sizes.map(([widthSpan, heightSpan], n) => ({ id: `card ${n}`, widthSpan, heightSpan }));

it('brings spans to half cells', () => {
  expect([1.2, 1.25, -3, 100, Number.NaN, null].map(cardSpan)).toEqual([1, 1.5, 0.5, 64, 1, 1]);
});

it.each([
  ['2x2 1x1 2x2 1x1 1x1 1x1', '0,0 2,0 0,3 2,1 0,2 1,2'],
  ['1x1 3x1 1x1 0.5x1 1x1', '0,0 0,1 1,0 2,0 0,2'],
  ['5x2 0.5x0.5 0.5x0.5 1x4', '0,0 0,2 0.5,2 0,3'],
])('packs %s at %s', (sizes, corners) => {
  const { positions } = packCards(
    cardsOf(sizes.split(' ').map((size) => size.split('x').map(Number))),
    3,
    3,
    1,
    1,
    3,
    0,
  );
  expect(
    Object.values(positions)
      .map(({ column, row }) => `${column},${row}`)
      .join(' '),
  ).toBe(corners);
});

it('never overlaps cards or lets one cross the edge of its page', () => {
  const span = fc.integer({ min: 1, max: 9 }).map((halves) => halves / 2);
  fc.assert(
    fc.property(fc.array(fc.tuple(span, span), { maxLength: 40 }), (sizes) => {
      const { positions, pageCount } = packCards(cardsOf(sizes), 4, 3, 190, 120, 611.1);
      const placed = Object.values(positions);
      const apart = (a: number, aSpan: number, b: number, bSpan: number) => a + aSpan <= b || b + bSpan <= a;
      for (const a of placed) {
        expect(a.column + a.widthSpan <= 4 && (a.row % 3) + a.heightSpan <= 3).toBe(true);
        const overlapping = placed.filter(
          (b) =>
            !apart(a.column, a.widthSpan, b.column, b.widthSpan) &&
            !apart(a.row, a.heightSpan, b.row, b.heightSpan),
        );
        expect(overlapping).toEqual([a]);
      }
      expect(cardPageCount(positions, 611.1)).toBe(pageCount);
    }),
  );
});

it('keeps the neighbouring pages and the dragged card drawn', () => {
  const { positions } = packCards(cardsOf(Array(8).fill([3, 3])), 3, 3, 1, 1, 100);
  expect(visibleCardIds(positions, 150, 100, 'card 7')).toEqual(['card 0', 'card 1', 'card 2', 'card 7']);
});

it.each([
  [700, 0, 5, 130.4],
  [650, 0, 5, 120.4],
  [400, 0, 3, 122],
  [900, 0, 6, 140.83],
  [600, 100, 5, 110.4],
  [0, 0, 3, 0],
])('fits a page of %d with a footer of %d with %d rows of %d', (height, footer, rows, cardHeight) => {
  expect(calculateGridMetrics(1280, height, footer)).toMatchObject({
    columns: 6,
    rows,
    cardHeight: expect.closeTo(cardHeight),
  });
});
