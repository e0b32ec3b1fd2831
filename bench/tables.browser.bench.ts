/*
 * Measures a floor of 200 seated tables: how soon a tap opens a table's drawer, and whether a
 * reload of the statuses or a tick of the clock draws tables again. The sessions are inserted
 * before the floor opens. The drawer left open by the last timed tap supplies the clock that the
 * second half waits on.
 */
import { openFloor, saveFullRoom } from '@e2e/floor/floorPage';
import { test } from '@e2e/support/test';
import { expect, type Page } from '@playwright/test';
import { timeToPaint } from './support/browser';
import { figuresOf } from './support/figures';

const report = figuresOf('Table service');

test.use({ seed: { only: ['team', 'floor'] } });

declare global {
  var picturesRecorded: number;
}

/** A table is drawn anew only by recording a picture. */
const countPictures = (page: Page) =>
  page.evaluate(`window.picturesRecorded = 0;
    CanvasKit.PictureRecorder = new Proxy(CanvasKit.PictureRecorder, {
      construct: (target, args) => (window.picturesRecorded++, new target(...args)),
    }); undefined`);

test('a room of 200 seated tables', async ({ till, restaurant, skipTime }) => {
  const { page } = till;
  await saveFullRoom(restaurant);
  await restaurant.sql(
    `insert into table_sessions (restaurant_id, table_id, guest_count)
     select restaurant_id, id, 4 from restaurant_tables where room_id = $1`,
    [restaurant.seeded.floor.rooms[0]!.id],
  );
  const floor = await openFloor(till, restaurant);
  const clock = page.getByRole('timer', { name: 'Table active time' });
  // An untimed first opening, so that what is loaded once does not weigh on the samples.
  await floor.tap([420, 440]);
  await expect(clock).toBeVisible();

  // Worked out beforehand, so that the timed action is the bare tap.
  const { x, y } = await floor.onScreen([420, 440]);
  const openings: number[] = [];
  for (let round = 0; round < 5; round++) {
    await floor.button('Close').tap();
    // The drawer has to be gone before the next tap, or `isOpen` would already hold.
    await expect(floor.button('Close')).toHaveCount(0);
    const isOpen = () => document.querySelector('[aria-label="Table active time"]') !== null;
    openings.push(await timeToPaint(page, () => page.touchscreen.tap(x, y), isOpen));
  }
  // The third of five sorted samples is their median.
  report('Tap to open drawer', openings.sort((a, b) => a - b)[2]!, { budget: 100, unit: 'ms' });

  await expect(page.getByText('Tab is empty')).toBeVisible();
  // Each frame of the opening's own motion is a picture too.
  await page.waitForTimeout(1000);
  await countPictures(page);
  // Recording starts before the time skip, or the reload it sets off could be missed.
  const reloads = till.recordRequests('get_pos_table_label_statuses');
  await skipTime(11_000);
  await expect.poll(() => reloads.length).toBeGreaterThan(0);
  // Each pass reads the clock and waits for another text, so the count spans at least two changes
  // of it after the reload was requested.
  for (let tick = 0; tick < 2; tick++) await expect(clock).not.toHaveText((await clock.textContent()) ?? '');
  report('Tables redrawn by a reload and the clock', await page.evaluate(() => picturesRecorded), {
    budget: 0,
    unit: 'count',
  });
});
