/*
 * Drives the floor editor in a browser and counts what gestures and edits cost: React commits, new
 * Skia paths and memory in the canvas engine. One test does it all in order on a full room. It
 * selects a table, installs the path counter, then drags, pans and pinches, and at last deletes
 * the table and undoes and redoes that hundreds of times. The path count lives on the page's
 * window and keeps growing, so it is read before and after a gesture and subtracted.
 */
import { openFloor, saveFullRoom } from '@e2e/floor/floorPage';
import { type Point, touch } from '@e2e/support/fingers';
import { test } from '@e2e/support/test';
import type { Page } from '@playwright/test';
import { commitsDuring, signInNoticeGone, trackCommits } from './support/browser';
import { figuresOf } from './support/figures';

const report = figuresOf('Floor plan');

test.use({ seed: { only: ['team', 'floor'] } });

declare global {
  var pathsMade: number;
}

/** Every path that Skia hands out is built through this constructor. */
const countPaths = (page: Page) =>
  page.evaluate(`window.pathsMade = 0;
    CanvasKit.PathBuilder = new Proxy(CanvasKit.PathBuilder, {
      construct: (target, args) => (window.pathsMade++, new target(...args)),
    }); undefined`);

/** The engine's heap never shrinks, but a very large block is placed just above all that is in use. */
const engineMegabytes = (page: Page) =>
  page.evaluate<number>(`(() => {
    const block = CanvasKit.Malloc(Uint8Array, 2 ** 26);
    const top = block.byteOffset;
    CanvasKit.Free(block);
    return top / 2 ** 20;
  })()`);

test('gestures and edits in a full room', async ({ newTill, restaurant }) => {
  await saveFullRoom(restaurant);
  const till = await newTill({ beforeStart: ({ page }) => trackCommits(page) });
  const { page } = till;
  const floor = await openFloor(till, restaurant);
  await floor.button('Edit layout').click();
  await floor.tap([420, 440]);
  await floor.expectInfo('B6 · 4 seats · move');
  await signInNoticeGone(page);
  await countPaths(page);

  // Without a path budget the number is reported but not limited, as for the drag, while the pan
  // and the pinch must make no path at all.
  async function measure(name: string, from: Point[], to: Point[], pathBudget?: number) {
    const fingers = await touch(page, ...from);
    // Read once the fingers are down and again before they lift, so only the movement counts and
    // not the press or the release.
    const paths = await page.evaluate(() => pathsMade);
    const commits = await commitsDuring(page, () => fingers.moveTo(to, 20));
    report(`Renders during a ${name}`, commits, { budget: 0, unit: 'renders' });
    report(`New paths during a ${name}`, (await page.evaluate(() => pathsMade)) - paths, {
      budget: pathBudget,
      unit: 'count',
    });
    // A trial hover runs Playwright's checks on the canvas without moving the mouse, so the next
    // gesture waits until it can be reached.
    await fingers.lift();
    await floor.canvas.hover({ trial: true });
  }

  await measure('drag', [await floor.onScreen([420, 440])], [await floor.onScreen([560, 300])]);
  await measure('pan', [await floor.onScreen([680, 720])], [await floor.onScreen([780, 820])], 0);
  await measure(
    'pinch',
    [
      { x: 500, y: 400 },
      { x: 700, y: 400 },
    ],
    [
      { x: 540, y: 400 },
      { x: 660, y: 400 },
    ],
    0,
  );

  // Undoing and redoing a deletion adds and removes a table, so each step records pictures anew.
  await floor.button('Delete table').click();
  const edit = (times: number) =>
    page.evaluate(async (count) => {
      // Even steps undo and odd ones redo. Both calls pass an even count, so they end on a redo
      // with the table deleted, which is why 199 tables are expected afterwards.
      for (let step = 0; step < count; step++) {
        document.querySelector<HTMLElement>(`[aria-label="${step % 2 ? 'Redo' : 'Undo'}"]`)?.click();
        // Waiting for a frame gives every edit its own turn to be drawn; run without a pause, many
        // could share one drawing.
        await new Promise(requestAnimationFrame);
      }
    }, times);
  await page.setViewportSize({ width: 1000, height: 300 });
  // These first 50 edits let one-time allocations happen before the baseline is taken, so the 500
  // that follow show lasting growth.
  await edit(50);
  const before = await engineMegabytes(page);
  await edit(500);
  await floor.expectInfo('199 tables');
  report('Canvas memory gained over 500 edits', (await engineMegabytes(page)) - before, {
    budget: 1,
    unit: 'MB',
  });
});
