// What the browser build does by means of its own: the mouse, CSS blur, and the second screen in the Simulator panel.

import { openWorkspace } from '@e2e/reservations/workspacePage';
import { press } from '@e2e/support/buttons';
import { centreOf, type Point } from '@e2e/support/fingers';
import { addItems } from '@e2e/support/orders';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { expect, type Page } from '@playwright/test';

test.use({ seed: { columns: { team_enabled: true } } });

/**
 * Presses at the point and moves straight down by `down` pixels, or up if it is negative. Twelve
 * steps give the page a run of moves to follow rather than one jump.
 */
async function dragMouse(page: Page, { x, y }: Point, down: number) {
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x, y + down, { steps: 12 });
  // The pause before letting go is what tells a drag from a fling.
  await page.evaluate(() => skipTime(200));
  await page.mouse.up();
}

test('the mouse and its wheel turn a wheel and scrub the timeline', async ({ newTill, restaurant }) => {
  // Heights in pixels of a row of the wheel and of an hour on the timeline. They have to match the
  // layout, since the distances below are worked out from them.
  const [ROW, HOUR] = [38, 134];
  const till = await newTill({ locked: true });
  const { page } = till;
  await press(page, 'Clock in');
  const hour = page.getByRole('slider', { name: 'Hour' });
  // 2.2 rows are 83.6 pixels, which is not a whole number of rows, so the wheel also has to settle
  // on one after the release.
  await dragMouse(page, await centreOf(hour), 2.2 * ROW);
  await expect(hour).toHaveAttribute('aria-valuetext', '10');
  // The accessible value could be right while the drawing is not, so the row shown at full opacity
  // is checked too.
  await expect(hour.locator('[style*="opacity: 1;"]')).toHaveText('10');
  // At one hour a notch, ten notches go back from 10 to 0 and the eleventh wraps round to 23.
  for (let notch = 0; notch < 11; notch++) await page.mouse.wheel(0, -100);
  await expect(hour).toHaveAttribute('aria-valuetext', '23');

  await till.restart();
  await till.unlock();
  const { clock, timeline } = await openWorkspace(till, restaurant);
  const { x, y } = await centreOf(timeline);
  // Wheel events go to whatever lies under the pointer, so it has to rest on the timeline first.
  await page.mouse.move(x, y);
  // Far more than the timeline's length, so it stops at its start, 08:00, wherever it stood
  // before.
  await page.mouse.wheel(0, -10_000);
  await expect(clock).toHaveText('08:00');
  await page.mouse.wheel(0, 70 + 2 * HOUR);
  await expect(clock).toHaveText('10:00');
  await expect(page.getByLabel('Selected reservation time').last()).toBeHidden();
  // Two hours are 268 pixels, and dragging up moves the clock on from 10:00 to 12:00. Starting 200
  // below the centre, the drag ends 68 above it.
  await dragMouse(page, { x, y: y + 200 }, -2 * HOUR);
  await expect(clock).toHaveText('12:00');
});

test.describe('with blur', () => {
  test.use({ blur: true });

  test('a modal blurs the screen, and closes on an outside click but not on a drag', async ({ till }) => {
    const { page } = till;
    const modal = page.getByRole('dialog');
    const outside = { x: 100, y: 400 };
    await till.goTo('Transactions');
    await press(page, 'Reports');
    await expect(modal.locator('[data-fading-blur]')).toHaveCSS('backdrop-filter', /blur/);

    await dragMouse(page, outside, 60);
    // A trial click runs the checks for a clickable button without clicking, which shows that the
    // modal is still open and usable after the drag. The real click below then lands on the point
    // where the drag began.
    await modal.getByRole('button').first().click({ trial: true });
    await page.mouse.click(outside.x, outside.y);
    await expect(modal).toBeHidden();
  });
});

test("the appearance follows the browser's as it changes", async ({ newDevice }) => {
  const { page } = await newDevice();
  const wordmark = page.getByRole('img', { name: 'Korvel' }).locator('path');
  await expect(wordmark).toHaveAttribute('fill', '#000000');
  // Changes the colour scheme without a reload, so the page has to react to the change itself.
  await page.emulateMedia({ colorScheme: 'dark' });
  await expect(wordmark).toHaveAttribute('fill', '#F8FAFC');
});

test("the customer's screen shows the order at its price, and only beside the order screen", async ({
  till,
}) => {
  const { page } = till;
  await addItems(page, 'Crab on toast', 'Crab on toast');
  await page.getByRole('tab', { name: 'Deals', exact: true }).tap();
  await page.getByRole('tab', { name: /^£5(\.00)? off/i }).tap();
  await page.getByRole('textbox', { name: 'Promotion code' }).fill('welcome5');
  await press(page, 'Apply');

  await page.getByRole('button', { name: 'Simulator' }).click();
  await page.getByRole('button', { name: 'Customer screen' }).click();
  const customerScreen = page.getByRole('region', { name: 'Customer screen' });
  // Two portions come to £21.00, and the £5 promotion takes that to £16.00.
  await expect(customerScreen).toContainText('Total£16.00');
  await till.goTo('Settings');
  await expect(customerScreen).not.toContainText('Total');
  await customerScreen.getByRole('button', { name: 'Customer screen', exact: true }).click();
  // The text must match in full, so once the screen is closed nothing but its label may remain.
  await expect(customerScreen).toHaveText('Customer screen');
});

/** Runs in a worker, and holds the files of every database until it is terminated. */
async function holdDatabases() {
  // This function reaches the worker as source text, so it can use nothing from this module, only
  // what a worker has built in.
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle('expo-sqlite');
  const held = [];
  // @ts-expect-error The types of a page lack what only a worker can do.
  for await (const file of folder.values()) held.push(await file.createSyncAccessHandle());
  // Kept on the global object so that the handles are not garbage collected, which could let go of
  // the files.
  Object.assign(globalThis, { held });
  postMessage('held');
}

test('a reload that finds the databases still held by the page before waits for them', async ({
  newTill,
  restaurant,
}) => {
  const till = await newTill({ locked: true });
  const { page } = till;
  await connectPrinter(till);
  // Leaving the app first releases its own files; a file that already has such a handle cannot be
  // given a second one.
  await page.goto('about:blank');

  const before = await page.context().newPage();
  // Browser storage belongs to an origin, so the page must come from the same one. An icon will
  // do, and does not start the app.
  await before.goto(`${restaurant.url}/icon.svg`);
  await before.evaluate(async (script) => {
    const worker = new Worker(URL.createObjectURL(new Blob([script])));
    await new Promise((held) => worker.addEventListener('message', held));
  }, `(${holdDatabases})()`);
  // The till starts and is unlocked while the files are still held. Closing the other page ends
  // its worker, and connecting a second printer then shows that the till can work.
  await till.start();
  await till.unlock();
  await before.close();
  await connectPrinter(till, 'spare');
});
