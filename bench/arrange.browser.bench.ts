/*
 * Measures what dragging a card in the menu's arrange view costs, in two ways. The first test
 * times the repacking alone, as plain function calls on a made-up grid. The second drags a real
 * card in a browser page and counts the commits.
 */
import { centreOf, longPress, touch } from '@e2e/support/fingers';
import { itemCard } from '@e2e/support/orders';
import { test } from '@e2e/support/test';
import { reorderPagedGridInsert } from '@/menu/model/arrange/dragReorder';
import { packCards } from '@/menu/model/cardGridLayout';
import { calculateGridMetrics } from '@/menu/model/gridMetrics';
import { commitsDuring, trackCommits } from './support/browser';
import { figuresOf, medianMs } from './support/figures';

const report = figuresOf('Arrange');

test('repacking during a drag', async () => {
  const grid = calculateGridMetrics(740, 660);
  // Four widths from 0.5 to 2 and three heights from 0.5 to 1.5 give twelve shapes in turn.
  const cards = Array.from({ length: 300 }, (_, index) => ({
    id: `item-${index}`,
    widthSpan: 0.5 + (index % 4) / 2,
    heightSpan: 0.5 + (index % 3) / 2,
  }));
  const { positions } = packCards(
    cards,
    grid.columns,
    grid.rows,
    grid.cardWidth,
    grid.cardHeight,
    grid.viewportHeight,
  );
  // The initial packing stays outside the timed function, and the third argument shifts with the
  // run.
  const repack = (run: number) => reorderPagedGridInsert(positions, 'item-0', 100 + run, grid);
  report('Repacking 300 mixed cards', await medianMs(repack), { budget: 4, unit: 'ms' });
});

test('redraws during a drag', async ({ newTill, skipTime }) => {
  const { page } = await newTill({ beforeStart: (device) => trackCommits(device.page) });
  const arrangeView = page.getByRole('button', { name: 'Arrange view' });
  await longPress(itemCard(page, 'Calamari'), arrangeView);
  await arrangeView.tap();
  const start = await centreOf(itemCard(page, 'Calamari'));
  const finger = await touch(page, start);
  // This first short move comes before the counting, so that renders from the start of the drag
  // are left out.
  await finger.moveTo([{ x: start.x + 40, y: start.y }]);
  // The sign-in notice leaves by itself, which is a render too.
  await skipTime(5_000);
  await page.waitForTimeout(1_000);
  const commits = await commitsDuring(page, () =>
    finger.moveTo([{ x: start.x + 450, y: start.y - 200 }], 40),
  );
  report('Renders in 40 frames of a drag', commits, { budget: 0, unit: 'renders' });
});
