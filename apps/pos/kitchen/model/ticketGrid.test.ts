/*
 * Checks the column arithmetic, cell positions and mounting window of the ticket grid.
 */
import { expect, test } from 'vitest';
import { cardHeightFor, gridColumns, kitchenGridLayout, kitchenGridWindow } from './ticketGrid';

test.each([
  [184, 1, 184],
  [584, 2, 286],
  [1076, 4, 260],
  [2036, 4, 500],
])('a width of %i holds %i cards of %i', (width, columns, cardWidth) => {
  // 584 + 12 holds two pitches of 260, and (584 - 12) / 2 is 286.
  expect(gridColumns(width)).toEqual({ columns, cardWidth });
});

test('only the rows near the view are mounted', () => {
  const items = Array.from({ length: 41 }, (_, index) => index);
  const { cells, height } = kitchenGridLayout(items, gridColumns(584), cardHeightFor(600));
  expect(cells[3]).toEqual({ item: 3, x: 298, y: 292, height: 280 });
  expect(height).toBe(21 * 292);
  // Cells from 2320 to 4120 qualify, which is rows 7 to 14.
  expect(kitchenGridWindow(cells, 10 * 292, 600).map(({ item }) => item)).toEqual(items.slice(14, 30));
});
