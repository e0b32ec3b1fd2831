/*
 * Measures in a browser how long a tap on a menu card takes to show in the order, with 2,000 items
 * on the menu. The same tab is reopened first with 100 lines and then with 5, and the short one is
 * tapped again on a slowed CPU. After that the app is left alone, to see whether it saves a draft
 * that has not changed. Taps on an almost empty page come last and give the floor that the app's
 * own times are compared with.
 */
import { addItems, checkoutButton, itemCard } from '@e2e/support/orders';
import { test } from '@e2e/support/test';
import { insertMenu } from '@local-backend/seed/menu/seedMenu';
import { generatedMenu } from '@local-backend/testing/generatedMenu';
import { sampleLine, saveLines } from '@local-backend/testing/sampleTab';
import { expect, type Page } from '@playwright/test';
import { slowCpu, timeToPaint } from './support/browser';
import { figuresOf, median, percentile } from './support/figures';

const report = figuresOf('Order taking');
const TAPS = 40;
const AUTOSAVE_MS = 1_000;

test.use({ seed: { only: ['team'] } });

/**
 * The "x" belongs to the text that is looked for, so "4x" is not taken for "41x".
 */
const isShown = (text: string) =>
  document.querySelector('[aria-label="Actions for Dish 1"]')?.textContent?.startsWith(text) === true;

/** Taps the first card, whose line stands at the given quantity. */
async function tapTimes(page: Page, quantity: number): Promise<number[]> {
  // The card is located once, before the timing, so the samples hold no lookup. This relies on the
  // card staying where it is while its line grows.
  const box = (await itemCard(page, 'Dish 1').boundingBox())!;
  const samples: number[] = [];
  for (let tap = 1; tap <= TAPS; tap++) {
    const press = () => page.touchscreen.tap(box.x + 40, box.y + 40);
    // Each tap waits for its own quantity: starting from 1, the first looks for "2x" and the
    // fortieth for "41x". A wrong starting quantity would leave it waiting for text that does not
    // come.
    samples.push(await timeToPaint(page, press, isShown, `${quantity + tap}x`));
  }
  return samples;
}

/** The least that the browser and this way of measuring allow. */
async function emptyButtonTimes(page: Page, slowedBy: number): Promise<number[]> {
  await page.goto('about:blank');
  await slowCpu(page, slowedBy);
  await page.setContent('<button style="width:200px;height:200px" onclick="this.textContent++">0</button>');
  const samples: number[] = [];
  for (let tap = 1; tap <= TAPS; tap++) {
    // The button's text is the whole of the body's text, and every tap raises it by one, so tap 3
    // is painted once the body reads "3".
    const counted = (count: string) => document.body.textContent === count;
    samples.push(await timeToPaint(page, () => page.touchscreen.tap(100, 100), counted, String(tap)));
  }
  return samples;
}

test('from a tap on a card to its line', async ({ restaurant, newTill }) => {
  await insertMenu(restaurant.sql, restaurant.restaurantId, generatedMenu(2_000));
  const till = await newTill();
  const { page, register } = till;
  await addItems(page, 'Dish 1');

  /** Restarts on the same tab with this many other lines in it. */
  async function reopenWith(otherLines: number) {
    // The wait gives the autosave time to store the tab, which is then looked up in the database
    // and filled from another device.
    await page.waitForTimeout(AUTOSAVE_MS);
    // Leaving the page stops the running app, so it cannot save its own draft over the lines
    // written below.
    await page.goto('about:blank');
    const id = await restaurant.sql.value<string>('select id from tabs where restaurant_id = $1', [
      restaurant.restaurantId,
    ]);
    const lines = Array.from({ length: otherLines }, (_, index) => sampleLine(`Line ${index}`, 500));
    // The quantities given to tapTimes rest on this save replacing the tab's lines: Dish 1 is
    // added afresh after the restart and stands at 1 again. With 99 other lines that makes 100,
    // and with 4 it makes 5.
    await saveLines(restaurant.anotherDevice(register.deviceId), { id, staffId: register.staffId }, lines);
    await till.restart();
    await till.unlock();
    await expect(checkoutButton(page)).toBeEnabled();
    await addItems(page, 'Dish 1');
  }

  await reopenWith(99);
  const long = await tapTimes(page, 1);
  await reopenWith(4);
  const short = await tapTimes(page, 1);
  await slowCpu(page, 4);
  // This goes on with the same tab, where the 40 taps before have brought Dish 1 from 1 to 41, so
  // the first text awaited is "42x".
  const slowed = await tapTimes(page, 1 + TAPS);
  await slowCpu(page, 1);

  // The save of the last taps must go out before the recording starts, or it would count as a save
  // of an unchanged draft.
  await page.waitForTimeout(AUTOSAVE_MS);
  const saves = till.recordRequests('save_pos_tab_draft');
  await page.evaluate(() => skipTime(16_000));
  await page.waitForTimeout(AUTOSAVE_MS);

  report('Tap to painted line, 2,000 items, p95', percentile(short, 95), { budget: 50, unit: 'ms' });
  report('The same with the CPU slowed 4 times, p95', percentile(slowed, 95), { budget: 100, unit: 'ms' });
  report('A tab of 100 lines against one of 5', median(long) / median(short), { budget: 1.5, unit: '×' });
  report('Saves of an unchanged draft', saves.length, { budget: 0, unit: 'count' });
  report("Tap on an empty page's button, p95", percentile(await emptyButtonTimes(page, 1), 95), {
    unit: 'ms',
  });
  // Both measurements of the empty page navigate away from the app, so they can only come after
  // everything that needs the till.
  const slowedEmpty = percentile(await emptyButtonTimes(page, 4), 95);
  report("The empty page's with the CPU slowed 4 times, p95", slowedEmpty, { unit: 'ms' });
  // Dividing by the empty page's time takes much of the machine's own speed out of the figure: 60
  // ms against 50 ms gives 1.2, which is within the budget.
  report("Ours against the empty page's, both slowed", percentile(slowed, 95) / slowedEmpty, {
    budget: 1.25,
    unit: '×',
  });
});
