/*
 * Designs a receipt style on a till without network, prints with it, and then follows it to a
 * second till. The first half works on one preview frame, whose content, font and position show
 * the effect of each edit and gesture. The saved style is used for a print while still offline.
 * After the reconnect the second till must receive the style, and there it is put to use and
 * deleted.
 */
import { swipe, touch } from '@e2e/support/fingers';
import { connectPrinter } from '@e2e/support/printers';
import { test } from '@e2e/support/test';
import { expect, type Page } from '@playwright/test';
import {
  button,
  expectText,
  openPrinting,
  press,
  receiptPreview,
  startStyle,
  tab,
  toggle,
} from './printingPage';

test.use({ seed: { only: ['team'] } });

/**
 * The box is null for an element that is not visible, so the preview must be on screen when this
 * is called.
 */
const sheetBox = async (page: Page) => (await page.getByTitle('Receipt preview').boundingBox())!;

test('a style designed offline prints at once, and reaches a second till after reconnecting', async ({
  till,
  newTill,
  skipTime,
}) => {
  const { page } = till;
  const printer = await connectPrinter(till);
  await openPrinting(till);
  await till.goOffline();
  await startStyle(page, 'Counter', 'Kitchen ticket');
  const preview = receiptPreview(page);
  // A mark on the live element: a reload of the frame would lose it, so finding it after the edits
  // proves the preview was updated in place.
  await preview.evaluate((element) => element.setAttribute('data-first-load', ''));

  await tab(page, 'Preset 3').tap();
  await expect(preview).toHaveCSS('font-family', /ReceiptMono/);
  await toggle(page, 'Hide footer').tap();
  await expect(preview).not.toContainText('Print job: SAMPLE');
  // Two steps back, one for the footer and one for the preset, which empties the undo history.
  await press(page, 'Undo', 'Undo');
  await expect(button(page, 'Undo')).toBeDisabled();
  await expect(preview).toContainText('Print job: SAMPLE');
  await tab(page, 'Customer copy').tap();
  // The customer copy keeps its own history, so the steps undone on the ticket cannot be redone
  // from here.
  await expect(button(page, 'Redo')).toBeDisabled();
  await tab(page, 'Ticket').tap();
  await press(page, 'Redo', 'Redo');
  await page.getByRole('slider', { name: 'Item text size' }).press('ArrowUp');
  await expect(preview.locator('.product-title').first()).toHaveCSS('font-size', '29px');
  await expect(preview).toHaveAttribute('data-first-load');

  const before = await sheetBox(page);
  const at = { x: before.x + before.width / 2, y: before.y + 250 };
  await swipe(page, at, { y: -120 });
  await expect.poll(async () => (await sheetBox(page)).y).toBeLessThan(before.y - 60);
  // Two points on one line, each the given distance from the middle. Going from 40 to 80 doubles
  // the gap between the fingers from 80 to 160, hence the factor of 2 below.
  const spread = (by: number) => [-by, by].map((dx) => ({ x: at.x + dx, y: at.y }));
  const fingers = await touch(page, ...spread(40));
  await fingers.moveTo(spread(80));
  await fingers.lift();
  await expect.poll(async () => (await sheetBox(page)).width / before.width).toBeCloseTo(2, 1);
  await press(page, 'Fit receipt');
  await expect(page.getByTitle('Receipt preview')).toBeInViewport({ ratio: 0.99 });

  await press(page, 'Save as new style');
  const name = page.getByRole('textbox', { name: 'Style name' });
  await expect(name).toHaveValue('Style 2');
  await name.fill('Short tickets');
  await press(page, 'Save style');
  await expect(name).toBeHidden();
  await press(page, 'Go back');
  await expect(button(page, 'Short tickets, in use')).toBeVisible();
  await press(page, 'Close counter', 'Print receipt layout test', 'Send receipt layout test to Counter');
  await expect.poll(printer.printed).toEqual([expect.stringContaining('Baklava')]);
  // The redone "Hide footer" has to reach the paper, not just the preview.
  expect((await printer.printed())[0], 'the footer').not.toContain('Print job');

  const second = await newTill({ name: 'Bar' });
  await connectPrinter(second, 'bar');
  await openPrinting(second);
  await press(second.page, 'Bar');
  await till.goOnline();
  // Every round moves the clock on by another 15 seconds, as the upload from one till and the
  // download to the other may need more than one sync.
  await expect(async () => {
    await skipTime(15_000);
    await expect(button(second.page, 'Short tickets')).toBeVisible({ timeout: 1_000 });
  }).toPass();
  await press(second.page, 'Short tickets', 'Use', 'Short tickets, in use', 'Delete');
  await expectText(second.page, 'Delete “Short tickets”?');
  await press(second.page, 'Delete');
  await expect(second.page.getByRole('button', { name: /^Short tickets/ })).toHaveCount(0);
});
